// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Modal } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import * as links from '@/platform/otherApps/links'
import { PolicyReaderHost, PolicyReaderInline } from './PolicyReader'
import { openPolicyReader, usePolicyReader } from './policyReader'

// Both mocks return promises because the tap handler calls catch on the result.
vi.mock('@/platform/otherApps/links', () => ({
  openInAppBrowser: vi.fn(async () => {}),
  openLink: vi.fn(async () => {}),
}))

// Unmounting comes first: it detaches an inline reader, and closing the shared store then has no
// mounted component to update.
afterEach(() => {
  cleanup()
  usePolicyReader.getState().close()
})

const App = ({ gateShown }: { gateShown: boolean }) => (
  <>
    {gateShown && (
      <Modal visible transparent>
        <div data-testid="gate">
          <PolicyReaderInline />
        </div>
      </Modal>
    )}
    <PolicyReaderHost />
  </>
)

test('a modal with policy links shows the reader inside itself, everything else over the app', async () => {
  const app = render(<App gateShown />)
  act(() => openPolicyReader('privacy'))
  // Exactly one match shows that the reader over the app rests while the modal's own one is
  // attached.
  expect(await screen.findAllByText('Ranvik隐私政策')).toHaveLength(1)
  expect(screen.getByTestId('gate').textContent).toContain('更新 2026-11-12 · 生效 2026-11-12')

  fireEvent.click(screen.getByText('我知道了'))
  expect(screen.queryByText('Ranvik隐私政策')).toBeNull()

  // Removing the modal detaches its reader, the count falls to 0 and the host takes over.
  app.rerender(<App gateShown={false} />)
  act(() => openPolicyReader('terms'))
  await screen.findByText('Ranvik用户协议')
  // Opened without closing the first, the second document must replace it.
  act(() => openPolicyReader('privacy'))
  await screen.findByText('Ranvik隐私政策')
  expect(screen.queryByText('Ranvik用户协议')).toBeNull()
})

test('a link opens where it belongs', async () => {
  render(<PolicyReaderHost />)
  act(() => openPolicyReader('privacy'))
  fireEvent.click(await screen.findByText('400-000-0000'))
  // The number is shown with dashes but dialled without them.
  expect(links.openLink).toHaveBeenCalledWith('tel:4000000000')
  fireEvent.click(screen.getByText('《移动推送 SDK 个人信息保护规则》'))
  expect(links.openInAppBrowser).toHaveBeenCalledWith(expect.stringMatching(/^https:/))
})
