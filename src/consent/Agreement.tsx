/*
 * Draws the two places where a sign-in form asks for the terms: a row with a tick box and a bottom
 * sheet. Both are controlled from outside: the tick, the sheet's visibility and the effect of
 * agreeing come in as props, and neither component records consent itself. The document names in
 * them open the shared policy reader. The sheet also watches that reader, shows the open document
 * as its own overlay, and lets the back key close the document before the sheet.
 */
import { StyleSheet, Text, View } from 'react-native'
import { TickRow } from '@/ui/form/TickRow'
import { PillButton } from '@/ui/PillButton'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { palette } from '@/ui/theme'
import { closeReaderIfOpen, PolicyLink } from './PolicyLink'
import { PolicyReaderInline } from './policies/PolicyReader'
import { usePolicyReader } from './policies/policyReader'

interface AgreementRowProps {
  checked: boolean
  onToggle: () => void
  /** Draws the eye to the row while a step waits for the agreement. */
  highlight: boolean
}

/** The terms check box of the sign-in form. A press on a document's name opens it, any other press ticks the box. */
export function AgreementRow({ checked, onToggle, highlight }: AgreementRowProps) {
  // The links lie inside the row's text with a press handler of their own, so a press on a name
  // doesn't reach `onToggle`.
  return (
    <TickRow
      checked={checked}
      onToggle={onToggle}
      box={
        <View style={[styles.box, checked && styles.checkedBox]}>{checked && <Text style={styles.tick}>✓</Text>}</View>
      }
      style={[styles.row, highlight && styles.highlight]}
      textStyle={styles.rowText}
    >
      <Text>
        我已阅读并同意
        <PolicyLink kind="terms" />和<PolicyLink kind="privacy" />
        ，未注册的手机号验证后自动注册
      </Text>
    </TickRow>
  )
}

/**
 * The callbacks just report presses. The sheet stays up until its owner passes `visible` as false.
 */
interface AgreementSheetProps {
  visible: boolean
  onAgree: () => void
  onClose: () => void
}

/** Asks for the agreement when the user goes on without having ticked the row. */
export function AgreementSheet({ visible, onAgree, onClose }: AgreementSheetProps) {
  const reading = usePolicyReader((state) => state.kind !== null)
  // `closeReaderIfOpen` returns true when it has closed a document, and `||` then skips `onClose`.
  // With a document open it therefore takes two back presses to leave the sheet. The inline reader
  // is mounted only while the sheet is visible.
  return (
    <BottomSheet
      name="请阅读并同意以下条款"
      visible={visible}
      onClose={onClose}
      onBack={() => closeReaderIfOpen() || onClose()}
      covered={reading}
      overlay={visible && <PolicyReaderInline />}
      buttons={
        <>
          <PillButton label="同意并继续" onPress={onAgree} />
          <PillButton label="取消" kind="quiet" onPress={onClose} />
        </>
      }
    >
      <Text style={styles.title} accessibilityRole="header">
        请阅读并同意以下条款
      </Text>
      <View style={styles.links}>
        <PolicyLink kind="terms" style={styles.link} />
        <PolicyLink kind="privacy" style={styles.link} />
      </View>
    </BottomSheet>
  )
}

/**
 * The radius of 9 is half of 18, which makes the box a circle. Its top margin of 1 centres it on
 * the first line of text: (20 - 18) / 2.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 10,
    paddingHorizontal: 10,
    paddingVertical: 12,
  },
  highlight: { borderRadius: 12, backgroundColor: palette.accentSoft },
  box: {
    width: 18,
    height: 18,
    alignItems: 'center',
    justifyContent: 'center',
    marginTop: 1,
    borderRadius: 9,
    borderWidth: 1.5,
    borderColor: palette.borderStrong,
  },
  checkedBox: { borderColor: palette.accent, backgroundColor: palette.accent },
  tick: { color: palette.onAccent, fontSize: 11, lineHeight: 14, fontWeight: '800' },
  rowText: { flex: 1, color: palette.textMuted, fontSize: 12, lineHeight: 20 },
  title: { color: palette.text, fontSize: 18, lineHeight: 25, fontWeight: '800', textAlign: 'center' },
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 16 },
  link: { fontSize: 15, lineHeight: 44 },
})
