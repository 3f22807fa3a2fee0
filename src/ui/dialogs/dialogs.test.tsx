// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppDialogHost } from './AppDialogHost'
import { type DialogButton, layoutDialogActions } from './dialogActions'
import { appAlert, useDialogStore } from './dialogs'

const cancel: DialogButton = { text: '取消', style: 'cancel' }
const remove: DialogButton = { text: '删除', style: 'destructive' }

// Each row gives a name, the buttons passed in and the expected text and kind of each button, from
// top to bottom.
test.each<[string, DialogButton[] | undefined, string[]]>([
  ['none', undefined, ['知道了 primary']],
  ['an empty list', [], ['知道了 primary']],
  ['cancel before a deletion', [cancel, remove], ['删除 danger', '取消 secondary']],
  ['a deletion before a choice', [remove, { text: '归档' }], ['删除 danger', '归档 secondary']],
  ['two choices', [{ text: '先看罚规' }, { text: '直接开始' }], ['先看罚规 primary', '直接开始 secondary']],
  ['only ways out', [cancel, { ...cancel, text: '返回' }], ['取消 primary', '返回 secondary']],
])('buttons: %s', (_, buttons, expected) => {
  expect(layoutDialogActions(buttons).map(({ text, kind }) => `${text} ${kind}`)).toEqual(expected)
})

beforeEach(() => {
  // The store outlives a test, and the first test below ends with a dialog still open, which would
  // otherwise stand in front of the next one.
  useDialogStore.setState({ queue: [] })
  render(<AppDialogHost />)
})
afterEach(cleanup)

/**
 * Finds the backdrop by its label and taps it.
 */
const dismiss = () => fireEvent.click(screen.getByLabelText('关闭'))

test('dialogs show one after another, also those that a button raises', async () => {
  // The third is raised while the second is already waiting. Closing the first leaves the second
  // alone in the queue, and the third is added behind it, so it shows last.
  appAlert('第一个', '', [{ text: '好', onPress: () => appAlert('第三个') }])
  appAlert('第二个')
  fireEvent.click(await screen.findByText('好'))
  expect(screen.queryByText('第一个')).toBeNull()
  fireEvent.click(await screen.findByText('知道了'))
  await screen.findByText('第三个')
})

test('a tap beside the card cancels, unless a choice has to be made', async () => {
  const onCancel = vi.fn()
  const onDismiss = vi.fn()
  appAlert('要选一个', undefined, [{ text: '先看罚规' }, { text: '直接开始' }])
  await screen.findByText('要选一个')
  dismiss()
  // Finding this button proves that the tap on the backdrop left the dialog open; pressing it
  // clears the way for the next.
  fireEvent.click(screen.getByText('直接开始'))

  appAlert('可以不选', undefined, [{ ...cancel, onPress: onCancel }, remove], { onDismiss })
  await screen.findByText('可以不选')
  dismiss()
  expect(screen.queryByText('可以不选')).toBeNull()
  // Both handlers run on one dismissal, that of the cancel button first.
  expect(onCancel).toHaveBeenCalledBefore(onDismiss)
})
