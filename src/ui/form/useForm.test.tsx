// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { lostByReload } from '@/platform/withoutReload'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '../dialogs/dialogs'
import { useForm } from './useForm'

/**
 * Signs in the user with that id, or nobody for null. A changed id also sets off the subscription
 * in useForm.ts, which may drop what the forms hold.
 */
const as = (id: string | null, connectionStatus: 'online' | 'reauth_required' = 'online') =>
  useAuthStore.setState({ connectionStatus, session: id === null ? null : ({ user: { id } } as never) })

function open() {
  const { result, unmount } = renderHook(() => useForm<{ phone: string }>('test'))
  const type = (phone: string) => act(() => result.current.type({ phone }))
  return { form: () => result.current, leave: unmount, type }
}

/**
 * What a page opened just now finds. Leaving it again drops the text, unless the form is being
 * sent or the session has ended, so a second call may find nothing.
 */
const words = () => {
  const { form, leave } = open()
  const { typed } = form()
  leave()
  return typed.phone
}

// The forms are kept outside the components and outlast a test. Going from a user to nobody
// empties them; the sign-in after that starts clean.
beforeEach(() => {
  as(null)
  as('lin')
  useDialogStore.setState({ queue: [] })
})

test.each<[string, () => void, string | undefined]>([
  ['the page is left', () => {}, undefined],
  ['the session has ended', () => as('lin', 'reauth_required'), '139'],
  ['the user signs out', () => as(null), undefined],
  [
    'somebody else signs in for an ended session',
    () => {
      // The ended session alone would keep the text. It is the change from one id to another that
      // drops it.
      as('lin', 'reauth_required')
      as('su')
    },
    undefined,
  ],
])('what was typed, when %s', (_, befalls, left) => {
  const { leave, type } = open()
  type('139')
  expect(lostByReload()).toContain('填了还没提交的内容')
  befalls()
  leave()
  expect(words()).toBe(left)
  // Where the ended session kept the text, being online again lets the next leaving drop it, so
  // nothing is left for a reload to lose.
  as('lin')
  words()
  expect(lostByReload()).toBe('')
})

test('what a guest has typed is there for whoever signs in', () => {
  as(null)
  const { form, type } = open()
  type('139')
  act(() => as('su'))
  expect(form().typed.phone).toBe('139')
})

test('what is on its way is sent once and stays as it is; who has left hears that it failed, and finds it again', async () => {
  // Replaced by the promise's own `reject` once the task runs, so that the test decides when the
  // sending fails.
  let fail = (_: Error) => {}
  const task = () =>
    new Promise<void>((_, reject) => {
      fail = reject
    })
  const first = open()
  first.type('139')
  const sent = first.form().run(task)
  // `run` has set `busy` before its first await, so this is ignored and 139 stays.
  first.type('138')
  first.leave()

  const again = open()
  expect(again.form()).toMatchObject({ busy: true, typed: { phone: '139' } })
  expect(await again.form().run(async () => {})).toBe(false)
  again.leave()
  // Both pages are left by now. With no viewer the failure goes to a dialog, although `isSeen` is
  // true by default.
  fail(new Error('网络不通'))
  await act(() => sent)
  expect(useDialogStore.getState().queue).toMatchObject([{ title: '没有提交成功' }])
  expect(words()).toBe('139')
})
