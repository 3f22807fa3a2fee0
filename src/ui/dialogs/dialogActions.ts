export interface DialogButton {
  text: string
  style?: 'cancel' | 'destructive'
  onPress?: () => void
}

export type DialogAction = DialogButton & { kind: 'primary' | 'secondary' | 'danger' }

const isCancel = (button: DialogButton) => button.style === 'cancel'

/** Cancel buttons come last; the first other one is the main one unless it destroys something. */
export function layoutDialogActions(buttons?: DialogButton[]): DialogAction[] {
  if (!buttons?.length) return [{ text: '知道了', kind: 'primary' }]
  const cancels = buttons.filter(isCancel)
  const others = buttons.filter((button) => !isCancel(button))
  if (others.length === 0) return cancels.map((button, i) => ({ ...button, kind: i === 0 ? 'primary' : 'secondary' }))
  return [
    ...others.map((button, i): DialogAction => {
      if (button.style === 'destructive') return { ...button, kind: 'danger' }
      return { ...button, kind: i === 0 ? 'primary' : 'secondary' }
    }),
    ...cancels.map((button): DialogAction => ({ ...button, kind: 'secondary' })),
  ]
}

/** The button whose action a dismissal stands for. */
export const dismissAction = (buttons?: DialogButton[]): DialogButton | undefined => buttons?.find(isCancel)

/** A choice without a way out has to be made: neither the backdrop nor the back key closes it. */
export const canDismiss = (buttons?: DialogButton[], onDismiss?: () => void): boolean =>
  onDismiss !== undefined || !buttons?.length || buttons.some(isCancel)
