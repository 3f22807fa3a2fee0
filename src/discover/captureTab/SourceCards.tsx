/*
 * Draws one radio card for each source and carries out the choice on a tap. Which card stands out
 * comes from the store through useShownMode, not from the tap, so a refused or failed choice
 * leaves the marking as the store has it. A tap passes through guard first, then goes either to
 * the log import or to the store's setSourceMode.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { SourceMode } from '@/capture/sources/gpsSource'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { palette, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { ignoreFailure, importLog, useShownMode } from './captureView'

export interface SourceCard {
  /**
   * Identifies the card in the list, so it must be unique within sources. A log file is added to
   * the type because it is chosen by importing and never passed to setSourceMode.
   */
  key: SourceMode | 'gps_log_file'
  icon: GlyphName
  title: string
  text: string
  badge: string
}

interface SourceCardsProps {
  /**
   * Rendered in the order given.
   */
  sources: SourceCard[]
  /** May keep a choice from being carried out. */
  guard?: (choose: () => void) => void
}

/** The ways in which a track can get its points; the one that is in use stands out. */
export function SourceCards({ sources, guard = (choose) => choose() }: SourceCardsProps) {
  const shownMode = useShownMode()
  const { setSourceMode } = useIngestionStore.getState()
  return sources.map(({ key, icon, title, text, badge }) => {
    const isShown = key === shownMode
    // The test also narrows key to SourceMode for the store. The import asks the user and ignores
    // its own failure inside importLog, so only the other branch needs ignoreFailure.
    const choose = () => (key === 'gps_log_file' ? importLog() : ignoreFailure(setSourceMode(key)))
    return (
      <Tappable
        key={key}
        role="radio"
        aria-checked={isShown}
        onPress={() => guard(choose)}
        style={[styles.card, isShown && styles.shown]}
      >
        <View style={styles.head}>
          <Glyph name={icon} size={20} color={palette.accent} />
          <Text style={styles.title}>{title}</Text>
          <StatusTag label={badge} tone={isShown ? 'accent' : 'muted'} />
        </View>
        <Text style={styles.text}>{text}</Text>
      </Tappable>
    )
  })
}

const styles = StyleSheet.create({
  card: { gap: 6, padding: 14, borderRadius: 16, borderWidth: 1, borderColor: palette.border },
  shown: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  title: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  text: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
