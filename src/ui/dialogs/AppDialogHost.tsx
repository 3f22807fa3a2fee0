/*
 * Draws the dialog at the head of the shared queue as a card over a dimmed backdrop. An answer
 * removes the head from the store and then runs the handlers, and the next dialog in the queue
 * takes its place. There are two ways out: a button on the card, or a dismissal through the
 * backdrop or the back action of the modal.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { useInsets } from '../screen/insets'
import { FullModal } from '../sheets/FullModal'
import { Tappable } from '../Tappable'
import { palette } from '../theme'
import { canDismiss, type DialogAction, dismissAction, layoutDialogActions } from './dialogActions'
import { useDialogStore } from './dialogs'

/** Shows the first queued dialog until the user answers it, then the next. */
export function AppDialogHost() {
  const dialog = useDialogStore((state) => state.queue[0])
  const close = useDialogStore((state) => state.close)
  const { top, bottom } = useInsets()
  // Stays below the hooks, which have to run on every render, also while the queue is empty.
  if (!dialog) return null
  const { title, message, buttons, onDismiss } = dialog

  const press = (action: DialogAction) => {
    // Closing comes first because `close` drops whatever is at the head. Were the handler to take
    // this dialog back through the function `appAlert` returned, a later `close` would remove the
    // next dialog unseen.
    close()
    action.onPress?.()
  }
  // Runs the handler of the cancel button, if there is one, and then `onDismiss`. A press on a
  // button, even on cancel, does not run `onDismiss`.
  const dismiss = () => {
    // Two plain choices without `onDismiss` leave the dialog open; a lone notice without buttons
    // closes.
    if (!canDismiss(buttons, onDismiss)) return
    close()
    dismissAction(buttons)?.onPress?.()
    onDismiss?.()
  }

  // The backdrop is a sibling before the card, not its parent, so a tap on the card does not
  // dismiss. Buttons are keyed by kind and text, so two of the same kind need different texts.
  return (
    <FullModal name={title} visible onBack={dismiss} subject={dialog}>
      <View style={[styles.screen, { paddingTop: top + 24, paddingBottom: bottom + 24 }]}>
        <Pressable style={styles.backdrop} accessibilityLabel="关闭" accessibilityRole="button" onPress={dismiss} />
        <View style={styles.card} accessibilityRole="alert" accessibilityViewIsModal>
          <ScrollView style={styles.body} contentContainerStyle={styles.texts} alwaysBounceVertical={false}>
            <Text style={styles.title}>{title ?? ''}</Text>
            {message ? <Text style={styles.message}>{message}</Text> : null}
          </ScrollView>
          {layoutDialogActions(buttons).map((action) => (
            <Tappable
              key={`${action.kind}:${action.text}`}
              style={[styles.button, styles[action.kind]]}
              dim={0.82}
              onPress={() => press(action)}
            >
              <Text style={[styles.label, action.kind === 'secondary' && styles.secondaryLabel]}>{action.text}</Text>
            </Tappable>
          ))}
        </View>
      </View>
    </FullModal>
  )
}

/**
 * `primary`, `danger` and `secondary` are looked up by the kind of an action and must keep those
 * names. The body may shrink while the card is held to the screen height, so a long message
 * scrolls and the buttons stay in reach.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 24 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.6)' },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    gap: 10,
    padding: 20,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: palette.hairline,
    backgroundColor: palette.dialog,
  },
  body: { flexGrow: 0, flexShrink: 1 },
  texts: { gap: 8, paddingBottom: 8 },
  title: { color: palette.text, fontSize: 18, lineHeight: 25, fontWeight: '700' },
  message: { color: palette.textSoft, fontSize: 15, lineHeight: 23 },
  button: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: 16,
    borderWidth: 1,
  },
  primary: { backgroundColor: palette.accent, borderColor: palette.accent },
  danger: { backgroundColor: palette.danger, borderColor: palette.danger },
  secondary: { backgroundColor: palette.surfaceRaised, borderColor: palette.borderStrong },
  label: { color: '#FFFFFF', fontSize: 15, fontWeight: '700', textAlign: 'center' },
  secondaryLabel: { color: palette.textSoft },
})
