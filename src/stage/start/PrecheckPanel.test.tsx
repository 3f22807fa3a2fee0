// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { evaluatePrecheckLocally, type PrecheckReport } from '../precheck/precheck'
import { PrecheckPanel } from './PrecheckPanel'

const REPORT = {
  locationPermission: 'denied',
  hasRecentFix: true,
  locationAccuracyM: 5,
  networkReachable: true,
  roadbookCached: true,
  pendingPoints: 0,
  pendingNodePasses: 0,
  batteryLevel: 1,
} as PrecheckReport

// The issues are listed only under a 'blocked' verdict. The sign-in text then stands twice, in
// that list and as the hint of a row, beside a single button: 2 / 2 = 1, and 0 / 2 = 0.
test.each([
  ['reauth_required', 2, 0],
  ['offline', 0, 1],
] as const)(
  'a check under a session that is %s says what has to be done',
  async (connectionStatus, signIn, network) => {
    useAuthStore.setState({ connectionStatus })
    // The result is worked out without network while the report on show says it is reachable, so
    // the list holds the network issue, which the panel rewords once the session has ended.
    const result = evaluatePrecheckLocally({ ...REPORT, networkReachable: false })
    const run = { state: 'done', report: REPORT, result, error: null, candidate: null } as never
    render(<PrecheckPanel run={run} roadbook={await demoRoadbook(1)} mayRunElsewhere={false} onCheck={() => {}} />)
    expect(screen.queryAllByText(/要重新登录才能上传/)).toHaveLength(signIn)
    expect(screen.queryAllByRole('button', { name: '重新登录' })).toHaveLength(signIn / 2)
    expect(screen.queryAllByText(/当前网络不可用/)).toHaveLength(network)
  },
)
