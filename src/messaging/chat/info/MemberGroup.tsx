/*
 * Draws one titled block of members as a grid and folds a long list behind a button. Whether it is
 * unfolded is kept in each block, so the crew and the participants open independently. In a cell
 * the ring and the label tell the role, and a faded avatar stands for someone who hasn't joined
 * yet.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import type { GroupMember } from '../chatRecords'
import { MemberAvatar } from '../MemberAvatar'
import { workVehicleStyle } from '../workVehicles'

/** How many members a group shows until it is opened. @public */
export const MEMBER_PREVIEW_MAX = 9

export function MemberGroup({ title, members }: { title: string; members: GroupMember[] }) {
  const [isExpanded, setExpanded] = useState(false)
  // Must stay below `useState`: a list that goes from empty to filled would otherwise change the
  // number of hooks between renders.
  if (members.length === 0) return null
  // With 12 members this is 3: nine cells and a "+3" button. That makes ten cells, two full rows
  // at a cell width of 20%. At 9 or fewer it is 0 or negative, and there is no button.
  const more = members.length - MEMBER_PREVIEW_MAX
  return (
    <View style={styles.group}>
      <Text style={styles.title}>{`${title} · ${members.length}`}</Text>
      <View style={styles.grid}>
        {(isExpanded ? members : members.slice(0, MEMBER_PREVIEW_MAX)).map((member) => (
          <Member key={member.userId} member={member} />
        ))}
        {more > 0 ? (
          <Tappable onPress={() => setExpanded(!isExpanded)} style={styles.cell}>
            <View style={[styles.ring, styles.more]}>
              <Text style={styles.moreText}>{isExpanded ? '收起' : `+${more}`}</Text>
            </View>
            <Text style={styles.name}>{isExpanded ? '' : '更多'}</Text>
          </Tappable>
        ) : null}
      </View>
    </View>
  )
}

function Member({ member }: { member: GroupMember }) {
  const { role, serviceRole, roleLabel, nickname, userId, joined } = member
  // Staff with a `serviceRole` get no colored ring, as their label takes the vehicle's color
  // instead. Transparent keeps the border's width, so all avatars line up.
  const ring = role === 'owner' ? palette.accent : role === 'staff' && !serviceRole ? palette.warning : 'transparent'
  const vehicle = serviceRole ? { color: workVehicleStyle(serviceRole).color, fontWeight: '700' as const } : null
  return (
    <View style={styles.cell}>
      <View style={[styles.ring, { borderColor: ring }, !joined && styles.away]}>
        <MemberAvatar member={member} size={48} fallbackName={nickname} fallbackUserId={userId} />
      </View>
      <Text numberOfLines={1} style={styles.name}>
        {nickname}
      </Text>
      {role === 'member' ? null : (
        <Text numberOfLines={1} style={[styles.role, vehicle]}>
          {roleLabel}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  group: { gap: 12 },
  title: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14 },
  cell: { width: '20%', alignItems: 'center', gap: 3, paddingHorizontal: 2 },
  away: { opacity: 0.4 },
  ring: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    borderWidth: 2,
  },
  more: { borderStyle: 'dashed', borderColor: palette.borderStrong },
  moreText: { fontSize: 14, fontWeight: '700', color: palette.textSoft },
  name: { maxWidth: '100%', fontSize: 12, lineHeight: 17, color: palette.textSoft },
  role: { maxWidth: '100%', fontSize: 10, lineHeight: 14, color: palette.textMuted },
})
