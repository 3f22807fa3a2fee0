import { create } from '@/platform/store'
import type { DialogButton } from './dialogActions'

export interface AppDialog {
  title: string
  message?: string
  buttons?: DialogButton[]
  /** Run when the dialog is closed without a button. */
  onDismiss?: () => void
}

interface DialogState {
  queue: AppDialog[]
  show(dialog: AppDialog): void
  close(): void
}

export const useDialogStore = create<DialogState>((set) => ({
  queue: [],
  show: (dialog) => set(({ queue }) => ({ queue: [...queue, dialog] })),
  close: () => set(({ queue }) => ({ queue: queue.slice(1) })),
}))

/**
 * The one way to raise a modal message. Returns at once; dialogs show one after another. What it gives takes the dialog
 * back, for one whose question has gone.
 */
export function appAlert(
  title: string,
  message?: string,
  buttons?: DialogButton[],
  options?: Pick<AppDialog, 'onDismiss'>,
): () => void {
  const dialog = { title, message, buttons, onDismiss: options?.onDismiss }
  useDialogStore.getState().show(dialog)
  return () => useDialogStore.setState(({ queue }) => ({ queue: queue.filter((one) => one !== dialog) }))
}
