/*
 * Offers two ways into the enquiry form for people who might organise an event: a card and a plain
 * link. Both go through openHostEvent, which opens the enquiry tab with the event intent already
 * set. They differ in the source they pass on, which is sent along with the enquiry and tells
 * where it began.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { openHostEvent } from './contactStore'

/**
 * The accessible label joins title and action but leaves out body, so those two have to make sense
 * by themselves.
 */
interface HostEventCardProps {
  title: string
  body: string
  action: string
  /** Where the card stands. */
  source: string
}

/** Invites those who may want to organise an event of their own. */
export const HostEventCard = ({ title, body, action, source }: HostEventCardProps) => (
  <Tappable aria-label={`${title}，${action}`} onPress={() => openHostEvent(source)} style={styles.card}>
    <Glyph name="flag-outline" size={20} color={palette.accent} />
    <View style={styles.texts}>
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.body}>{body}</Text>
    </View>
    <Text style={styles.action}>{`${action} ›`}</Text>
  </Tappable>
)

/** Closes the public page of an event or an activity. */
export const HostEventInvitation = () => (
  <View style={styles.last}>
    <HostEventCard
      title="也想办一场这样的活动？"
      body="路书、计时、成绩都能帮你搞定"
      action="联系我们"
      source="app-event-detail"
    />
  </View>
)

/**
 * Its source is fixed, so using the link in another place would report the wrong origin.
 */
export const HostEventLink = () => (
  <Pressable role="link" onPress={() => openHostEvent('app-trips-empty')} style={styles.link}>
    <Text style={styles.linkText}>
      想自己组织活动？<Text style={styles.action}>我想办活动 ›</Text>
    </Text>
  </Pressable>
)

/**
 * The action style serves the card and the link alike. Inside the link it is nested text, which
 * takes its line height and alignment from linkText.
 */
const styles = StyleSheet.create({
  last: { marginTop: 18 },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: palette.borderStrong,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  body: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  action: { fontSize: 13.5, fontWeight: '700', color: palette.accentText },
  link: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  linkText: { fontSize: 13.5, lineHeight: 20, textAlign: 'center', color: palette.textMuted },
})
