// @vitest-environment happy-dom
import { act, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { RouteContributeScreen } from './RouteContributeScreen'
import { routeEditorOf } from './routeEditor'

// Plays the case in which the list is opened between sending a route and getting the answer, when
// the draft is still on the phone.
test('a route that is submitted while one leaves the page does not stay among the drafts', async () => {
  await signIn(SUHE)
  const editor = routeEditorOf({ userId: 'user-suhe', accessToken: currentAccessToken() ?? '' }, null)
  await editor.getState().open()
  editor.getState().change({
    source: 'file',
    sourceFile: { key: 'k', name: '城墙.gpx', size: 9 },
    intendedUse: 'explore',
    name: '雅丹日落',
    transport: 'drive',
    tagline: '追着影子走',
    highlights: ['终点正对落日'],
    authorName: '山路老张',
    agreed: true,
  })
  // Holds back the answer, so the test itself decides when the submission ends. Awaiting `arrived`
  // makes sure that the request is out before the editor is left.
  const answer = devServer().moods.hold({ method: 'POST', path: '/route-submissions' })
  const sent = editor.getState().submit()
  await answer.arrived
  editor.getState().leave()
  render(<RouteContributeScreen />)
  const draft = '只存在这台手机上，还没提交'
  await screen.findByText(draft)
  // From here the route must move from draft to submission on a page that is already open, without
  // the user coming back to it.
  answer.letGo()
  await act(() => sent)
  await screen.findByText('待审核')
  await waitFor(() => expect(screen.queryByText(draft)).toBeNull())
})
