import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '../Glyph'
import { palette } from '../theme'
import { usePageInsets } from './insets'
import { READABLE_WIDTH } from './readableWidth'
import { SignInAgainButton } from './SignInAgainButton'

/** What came of the last thing that the user did on a page. */
export interface Outcome {
  /** Stays until the next try, or until it is closed. */
  error?: string | null
  /** Goes by itself. */
  done?: string | null
  /** What told it, where no try lies between two: another one is told anew, in the same words as well. */
  told?: unknown
}

const DONE_SHOWN_MS = 6000

interface PageOutcomeProps extends Outcome {
  /** Something else stands between it and the lower end of the screen. */
  hasFoot?: boolean
}

/** Stands below what scrolls, so that it is in sight wherever on a long page the button was. */
export function PageOutcome({ error, done, told, hasFoot = false }: PageOutcomeProps) {
  const text = error || done
  return text ? <Strip key={text} text={text} isError={Boolean(error)} told={told} hasFoot={hasFoot} /> : null
}

interface StripProps {
  text: string
  isError: boolean
  told: unknown
  hasFoot: boolean
}

function Strip({ text, isError, told, hasFoot }: StripProps) {
  const { bottom } = usePageInsets()
  const [over, setOver] = useState<{ told: unknown } | null>(null)
  useEffect(() => {
    if (isError) return
    const timer = setTimeout(() => setOver({ told }), DONE_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [isError, told])
  if (over && over.told === told) return null

  return (
    <View style={[styles.place, { paddingBottom: (hasFoot ? 0 : bottom) + 8 }]}>
      <View style={[styles.strip, isError ? styles.errorStrip : styles.doneStrip]}>
        <Text role="alert" style={[styles.text, isError ? styles.error : styles.done]}>
          {text}
        </Text>
        <Pressable role="button" aria-label="关闭提示" onPress={() => setOver({ told })} style={styles.close}>
          <Glyph name="close" size={18} color={palette.textMuted} />
        </Pressable>
      </View>
      {isError ? <SignInAgainButton /> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  place: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', gap: 8, paddingTop: 8, paddingHorizontal: 12 },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 14,
    borderRadius: 14,
    borderWidth: 1,
    backgroundColor: palette.surfaceRaised,
  },
  errorStrip: { borderColor: palette.danger },
  doneStrip: { borderColor: palette.success },
  text: { flex: 1, paddingVertical: 10, fontSize: 14, lineHeight: 20, fontWeight: '600' },
  error: { color: palette.dangerText },
  done: { color: palette.successText },
  close: { width: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
})
