import { useEffect, useState } from 'react'
import { Animated, Pressable, ScrollView, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { PillButton } from '@/ui/PillButton'
import { useInsets } from '@/ui/screen/insets'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { FullModal } from '@/ui/sheets/FullModal'
import { useEntrance } from '@/ui/sheets/useEntrance'
import { palette } from '@/ui/theme'
import { policyDocument } from './builtInPolicies'
import { PolicyBlocks } from './PolicyBlocks'
import { type PolicyDocument, type PolicyKind, policyDates } from './policyDocument'
import { usePolicyReader } from './policyReader'

interface PolicySheetProps {
  kind: PolicyKind
  onClose: () => void
}

/** One policy document over whatever its parent shows. Another one starts afresh: from its top, sliding in. @public */
export const PolicySheet = (props: PolicySheetProps) => <Sheet key={props.kind} {...props} />

function Sheet({ kind, onClose }: PolicySheetProps) {
  const { document, failed } = useDocument(kind)
  const entrance = useEntrance()
  const insets = useInsets()

  return (
    <View role="dialog" aria-label={document?.title} style={styles.area} accessibilityViewIsModal>
      <Animated.View style={[StyleSheet.absoluteFill, styles.mask, { opacity: entrance }]}>
        <Pressable style={styles.area} accessibilityRole="button" accessibilityLabel="关闭" onPress={onClose} />
      </Animated.View>
      <Animated.View
        style={[
          styles.sheet,
          { top: insets.top + 28, paddingBottom: insets.bottom + 12, opacity: entrance },
          { transform: [{ translateY: entrance.interpolate({ inputRange: [0, 1], outputRange: [48, 0] }) }] },
        ]}
      >
        <View style={styles.grabBar} />
        <View style={styles.head}>
          <View style={styles.headSide} />
          <Text style={styles.title} numberOfLines={1} accessibilityRole="header">
            {document?.title}
          </Text>
          <Pressable
            style={[styles.headSide, styles.close]}
            accessibilityRole="button"
            accessibilityLabel="关闭"
            onPress={onClose}
          >
            <Glyph name="close" size={22} color={palette.textMuted} />
          </Pressable>
        </View>
        <Text style={styles.dates}>{document && policyDates(document)}</Text>
        <ScrollView style={styles.body} contentContainerStyle={styles.blocks}>
          {document && <PolicyBlocks blocks={document.blocks} />}
          {failed && <Text style={styles.failure}>没有加载出来，请检查网络后重新打开。</Text>}
        </ScrollView>
        <View style={styles.foot}>
          <PillButton label="我知道了" onPress={onClose} />
        </View>
      </Animated.View>
    </View>
  )
}

/** On a phone the documents are part of the app; only a browser may have to fetch them and fail. */
function useDocument(kind: PolicyKind): { document?: PolicyDocument; failed?: true } {
  const [loaded, setLoaded] = useState<{ document?: PolicyDocument; failed?: true }>({})
  useEffect(() => {
    policyDocument(kind).then(
      (document) => setLoaded({ document }),
      () => setLoaded({ failed: true }),
    )
  }, [kind])
  return loaded
}

/** The reader over the whole app; it rests while a modal on screen has a reader of its own. */
export function PolicyReaderHost() {
  const { kind, inlineHosts, close } = usePolicyReader()
  if (!kind || inlineHosts > 0) return null
  return (
    <FullModal name="隐私政策与用户协议" visible animation="none" onBack={close}>
      <PolicySheet kind={kind} onClose={close} />
    </FullModal>
  )
}

/**
 * The reader of a modal that shows policy links, placed last in its content. Mount it only while the modal is shown:
 * a hidden one would keep every other reader from opening.
 */
export function PolicyReaderInline() {
  const { kind, close, attachInline } = usePolicyReader()
  useEffect(() => attachInline(), [attachInline])
  if (!kind) return null
  return (
    <View style={StyleSheet.absoluteFill}>
      <PolicySheet kind={kind} onClose={close} />
    </View>
  )
}

/** The column that text and button share, also on a tablet. */
const COLUMN: ViewStyle = { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', paddingHorizontal: 20 }

const styles = StyleSheet.create({
  area: { flex: 1 },
  mask: { backgroundColor: 'rgba(0, 0, 0, 0.55)' },
  sheet: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
    backgroundColor: palette.surface,
  },
  grabBar: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    marginTop: 10,
    borderRadius: 2,
    backgroundColor: palette.borderStrong,
  },
  head: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 9, paddingTop: 2 },
  headSide: { width: 44 },
  close: { height: 44, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1, color: palette.text, fontSize: 17, lineHeight: 24, fontWeight: '800', textAlign: 'center' },
  dates: {
    minHeight: 18,
    paddingTop: 4,
    paddingBottom: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.hairline,
    color: palette.textMuted,
    fontSize: 12,
    lineHeight: 18,
    textAlign: 'center',
  },
  body: { flex: 1 },
  blocks: { ...COLUMN, gap: 8, paddingVertical: 16 },
  failure: { paddingVertical: 32, color: palette.textMuted, fontSize: 14, textAlign: 'center' },
  foot: { ...COLUMN, paddingTop: 12 },
})
