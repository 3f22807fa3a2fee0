/*
 * Frames a page in the instrument colours: a bar with the way back, the titles and an optional
 * trailing element, and the caller's children below it. The page holds no state of its own; the
 * back key passes its press on to the callback from useGoBack.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { AppScreen } from '@/ui/screenKit'
import { InstrumentKey } from './InstrumentKey'
import { INSTRUMENT_PALETTE } from './instrumentPalette'

interface InstrumentPageProps {
  title: string
  /**
   * Null leaves the second line out altogether; an empty text would still render it and take up
   * its height.
   */
  subtitle: string | null
  /** The label of the way back. */
  back: string
  trailing?: ReactNode
  children: ReactNode
}

/** A page that is read in the car: as light as the instruments, with a narrow bar above. */
export function InstrumentPage({ title, subtitle, back, trailing, children }: InstrumentPageProps) {
  const goBack = useGoBack('trips')
  return (
    <AppScreen fullBleed hideAuthButton scroll={false} surfaceColor={INSTRUMENT_PALETTE.page}>
      <View style={styles.bar}>
        <InstrumentKey accessibilityLabel={back} style={styles.back} onPress={goBack}>
          <Glyph name="arrow-back" size={22} color={INSTRUMENT_PALETTE.text} />
        </InstrumentKey>
        <View style={styles.titles}>
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          {subtitle === null ? null : (
            <Text numberOfLines={1} style={styles.subtitle}>
              {subtitle}
            </Text>
          )}
        </View>
        {trailing}
      </View>
      {children}
    </AppScreen>
  )
}

/**
 * At normal font size the titles need 23 + 18 = 41 and the back key 56, so the bar stays at 60
 * unless `trailing` is taller. `titles` takes the spare width and pushes `trailing` to the right.
 */
const styles = StyleSheet.create({
  bar: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingRight: 10,
    backgroundColor: INSTRUMENT_PALETTE.surface,
  },
  back: { width: 56, height: 56, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1 },
  title: { color: INSTRUMENT_PALETTE.text, fontSize: 17, lineHeight: 23, fontWeight: '800' },
  subtitle: { color: INSTRUMENT_PALETTE.muted, fontSize: 13, lineHeight: 18, fontVariant: ['tabular-nums'] },
})
