// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import * as appControl from '@/platform/appControl'
import { secrets } from '../../test/platform/secureStore'
import { AgreementRow, AgreementSheet } from './Agreement'
import { BrowseModeBanner, ConsentRequiredNotice } from './ConsentNotices'
import { PrivacyGateHost } from './PrivacyGateHost'
import { usePolicyReader } from './policies/policyReader'
import { requirePrivacyConsent, usePrivacyStore } from './privacyStore'

// The tests press the exit button, so the real call is replaced by one that can be counted.
vi.mock('@/platform/appControl', () => ({ exitApp: vi.fn() }))

const status = () => usePrivacyStore.getState().status
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * `queryByRole` throws when it finds several headings, so this also checks that no more than one
 * card is up.
 */
const card = () => screen.queryByRole('heading')?.textContent ?? null
/**
 * A text that is on the screen only while a document is open; the tests use it to tell whether the
 * reader shows.
 */
const READER = '我知道了'

/** The browser's modals answer to Escape once their entrance is over, and leave when their exit is. */
function finishAnimations() {
  for (const layer of document.querySelectorAll('body > div > div')) fireEvent.animationEnd(layer)
}

function pressBack() {
  finishAnimations()
  fireEvent.keyUp(document, { key: 'Escape' })
}

// The stores live as long as the module, so each test would otherwise start with what the last one
// left. The old tree is unmounted first, so that no mounted gate reacts to the reset.
beforeEach(() => {
  cleanup()
  secrets.clear()
  usePolicyReader.getState().close()
  usePrivacyStore.setState({ status: 'loading', promptOpen: false })
})

async function firstStart() {
  render(<PrivacyGateHost />)
  // The status is still 'loading' here, and the gate must not show yet.
  expect(card()).toBeNull()
  await act(() => usePrivacyStore.getState().load())
  expect(card()).toBe('个人信息保护指引')
}

test('a first start asks, and an agreement lasts', async () => {
  await firstStart()
  press('同意')
  // Agreeing finishes asynchronously, so the status can't be read right after the press.
  await waitFor(() => expect(status()).toBe('agreed'))
  // The modal keeps its content until its exit animation ends; without this the heading would
  // still be found.
  finishAnimations()
  expect(card()).toBeNull()
  await usePrivacyStore.getState().load()
  expect(status()).toBe('agreed')
  // Withdrawn, it asks again from the start.
  await act(() => usePrivacyStore.getState().revoke())
  expect(card()).toBe('个人信息保护指引')
})

test('who disagrees may browse; a feature that needs consent then asks again, and no is a plain no', async () => {
  await firstStart()
  press('不同意')
  expect(card()).toBe('温馨提示')
  press('退出应用')
  // The mock isn't cleared in this file, so the count relies on no other test pressing this
  // button.
  expect(appControl.exitApp).toHaveBeenCalledOnce()
  expect(status()).toBe('needed')
  press('进入基础浏览模式')
  expect(status()).toBe('browse')

  // `void` keeps the promise from `act`, which would otherwise wait for an answer that comes with
  // a later press. The exit of the first gate isn't finished on purpose of this check: its card
  // still has `declined` set, and the guide must show all the same.
  act(() => void requirePrivacyConsent())
  expect(card()).toBe('个人信息保护指引')
  press('不同意')
  expect(usePrivacyStore.getState()).toMatchObject({ status: 'browse', promptOpen: false })
  finishAnimations()
  expect(card()).toBeNull()
})

test('the back key closes an open document and never the gate', async () => {
  await firstStart()
  fireEvent.click(screen.getByRole('link', { name: '《隐私政策》' }))
  expect(screen.queryByText(READER)).not.toBeNull()
  pressBack()
  expect(screen.queryByText(READER)).toBeNull()
  // The second press finds no document to close and must leave the gate standing.
  pressBack()
  expect(card()).toBe('个人信息保护指引')
})

test('a gate that is closing no longer keeps documents to itself', async () => {
  await firstStart()
  expect(usePolicyReader.getState().inlineHosts).toBe(1)
  press('同意')
  await waitFor(() => expect(status()).toBe('agreed'))
  // No `finishAnimations` before this: the count has to drop while the modal is still on its way
  // out.
  expect(usePolicyReader.getState().inlineHosts).toBe(0)
})

test('the reminders show in browse mode and open the gate', () => {
  const reminders = render(
    <>
      <BrowseModeBanner />
      <ConsentRequiredNotice what="行程" />
    </>,
  )
  // With the status at 'loading' the banner is hidden, while the notice shows regardless.
  expect(screen.queryByText(/浏览模式 · /)).toBeNull()
  screen.getByText('同意隐私政策后才能使用行程。')
  act(() => usePrivacyStore.getState().browse())
  // The pattern is tied to the end because the banner's name is its whole text, which ends in the
  // same words as the notice's button.
  for (const button of screen.getAllByRole('button', { name: /去同意$/ })) {
    // Without this, the first button would leave `promptOpen` true and the second would pass even
    // if it did nothing.
    usePrivacyStore.getState().closePrompt()
    fireEvent.click(button)
    expect(usePrivacyStore.getState().promptOpen).toBe(true)
  }
  reminders.unmount()
})

test('a press on a document in the agreement row opens it and leaves the box alone', () => {
  const toggle = vi.fn()
  render(<AgreementRow checked onToggle={toggle} highlight={false} />)
  fireEvent.click(screen.getByRole('link', { name: '《用户协议》' }))
  expect(usePolicyReader.getState().kind).toBe('terms')
  expect(toggle).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('checkbox', { checked: true }))
  expect(toggle).toHaveBeenCalledOnce()
})

test('back on the agreement sheet closes the document first, then the sheet', () => {
  const [agree, close] = [vi.fn(), vi.fn()]
  render(<AgreementSheet visible onAgree={agree} onClose={close} />)
  fireEvent.click(screen.getByRole('link', { name: '《隐私政策》' }))
  pressBack()
  expect(screen.queryByText(READER)).toBeNull()
  expect(close).not.toHaveBeenCalled()
  pressBack()
  press('取消')
  press('关闭')
  // One call each from the second back press, 取消 and 关闭. The first back press went to the
  // document. `visible` stays true throughout, so the sheet remains there to be pressed.
  expect(close).toHaveBeenCalledTimes(3)
  press('同意并继续')
  expect(agree).toHaveBeenCalledOnce()
  // Agreeing on the sheet leaves the privacy store alone: the status is still the one from the
  // reset.
  expect(status()).toBe('loading')
})
