// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { Browsing } from '@/ui/screen/browsing'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { RegistrationProfileScreen } from './RegistrationProfileScreen'

// Unmounts between tests, so that one test's screen isn't found by the queries of the next.
afterEach(cleanup)

test('whoever looks around without consent reads what signing in is good for here', () => {
  expect(useAuthStore.getState().isHydrated).toBe(false)
  render(
    <Browsing value>
      <RegistrationProfileScreen />
    </Browsing>,
  )
  screen.getByText('登录后才能填写。')
})

test('what was on its way while the page was opened again is there afterwards, and in the next save', async () => {
  await signIn(SUHE)
  // Taken before the spy is set: the mock sends through this one, and would otherwise call itself.
  const send = globalThis.fetch
  let letGo = () => {}
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve
  })
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    // A save waits here before it reaches the dev server, while loading the profile goes straight
    // through.
    if (request?.method === 'PUT') await isFree
    return send(address, request)
  })
  const fill = async (label: string, text: string) =>
    fireEvent.change(await screen.findByLabelText(label), { target: { value: text } })
  const save = () => fireEvent.click(screen.getByRole('button', { name: '保存' }))
  const saved = () =>
    devServer()
      .state.requestsTo('/registration-profile')
      .filter(({ method }) => method === 'PUT')

  render(<RegistrationProfileScreen />)
  await fill('紧急联系人电话', '13900002222')
  save()
  // Takes the screen away while its save is still held, so the answer will come when that screen
  // is gone.
  cleanup()
  render(<RegistrationProfileScreen />)
  // The save hasn't reached the server yet, so this number can't come from the stored profile.
  await screen.findByDisplayValue('13900002222')
  letGo()
  await screen.findByRole('button', { name: '保存' })
  await waitFor(() => expect(saved()).toHaveLength(1))
  // Lets updates still pending settle, so the next check sees what remains after the answer.
  await act(async () => {})
  await screen.findByDisplayValue('13900002222')
  await fill('车辆类型', '新能源 SUV')
  save()
  await waitFor(() => expect(saved()).toHaveLength(2))
  // This time just the vehicle was typed, yet the phone number has to go along.
  expect(saved()[1]?.body).toMatchObject({ emergency_phone: '13900002222' })
})
