/*
 * Presents the organiser of an event with logo, name and a short intro, plus a button for calling
 * them if a phone number is known. It is drawn from its props alone and keeps no state.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import type { Organizer } from '@/events/publicEvents'
import { openLink } from '@/platform/otherApps/links'
import { SmallButton } from '@/ui/formKit'
import { CARD, palette } from '@/ui/theme'

/**
 * Without a logo the first two characters of the name fill its place. Spreading the name splits it
 * by code points, so a character made of two UTF-16 units isn't cut in half. A call link that
 * can't be opened is passed over silently.
 */
export function OrganizerCard({ organizer: { name, logoUrl, intro, phone } }: { organizer: Organizer }) {
  return (
    <View style={styles.card}>
      {logoUrl ? (
        <Image aria-hidden source={{ uri: logoUrl }} resizeMode="cover" style={styles.logo} />
      ) : (
        <View style={[styles.logo, styles.letters]}>
          <Text style={styles.initials}>{[...name].slice(0, 2).join('')}</Text>
        </View>
      )}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={styles.line}>
          {intro ? `主办方 · ${intro}` : '主办方'}
        </Text>
      </View>
      {phone ? (
        <SmallButton
          label="联系主办方"
          icon="call"
          tone="accent"
          onPress={() => void openLink(`tel:${phone}`).catch(() => {})}
        />
      ) : null}
    </View>
  )
}

/**
 * The logo style is shared by picture and initials, which keeps both at 44 by 44. The card wraps,
 * so the button can move to a second row when space is short.
 */
const styles = StyleSheet.create({
  card: {
    marginTop: 14,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    ...CARD,
  },
  logo: { width: 44, height: 44, borderRadius: 12 },
  letters: { alignItems: 'center', justifyContent: 'center', backgroundColor: palette.accentSoft },
  initials: { fontSize: 14, fontWeight: '800', color: palette.accentText },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 120, gap: 1 },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  line: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
