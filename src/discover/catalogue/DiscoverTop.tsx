/*
 * Stacks the notices, the header, the city filter, the search box and the invitation entry above
 * the catalogue. It holds no state of its own: the chosen city comes in as a prop, and a tap on a
 * chip or on the invitation row only calls back to the parent, which must pass the new city down
 * before the chips change.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { BrowseModeBanner } from '@/consent/ConsentNotices'
import { NewUserBanner } from '@/support/tutorials/NewUserBanner'
import { ToolsButton } from '@/tools/panel/ToolsButton'
import { Chip } from '@/ui/formKit'
import { Tappable } from '@/ui/Tappable'
import { PILL, palette } from '@/ui/theme'
import { HomeHeader } from '../home/HomeHeader'
import { SearchBox } from '../search/SearchBox'

interface DiscoverTopProps {
  /**
   * The filter appears from two cities up, since with one there is nothing to choose between.
   * Names must be unique, as each serves as the React key of its chip.
   */
  cities: readonly string[]
  /**
   * Null stands for all cities. It is put in front of the list as a chip of its own, so the same
   * comparison marks either 全部城市 or one city as chosen.
   */
  city: string | null
  /**
   * Gets null when the user goes back to all cities.
   */
  onCity: (city: string | null) => void
  onInvite: () => void
}

/** What stands above the catalogue: who is here, and the ways to find something in it. */
export const DiscoverTop = ({ cities, city, onCity, onInvite }: DiscoverTopProps) => (
  <View style={styles.top}>
    <BrowseModeBanner />
    <HomeHeader trailing={<ToolsButton />} />
    <NewUserBanner />
    {cities.length > 1 ? (
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
        {[null, ...cities].map((one) => (
          <Chip
            key={one ?? ''}
            isRadio
            isFilled
            label={one ?? '全部城市'}
            isChosen={one === city}
            onPress={() => onCity(one)}
          />
        ))}
      </ScrollView>
    ) : null}
    <SearchBox label="搜活动、路线、地点" />
    <Tappable onPress={onInvite} style={styles.invite}>
      <View style={styles.texts}>
        <Text style={styles.inviteTitle}>有邀请码？</Text>
        <Text style={styles.inviteBody}>朋友约的活动，输入邀请码找到它</Text>
      </View>
      <Text style={styles.pill}>输入</Text>
    </Tappable>
  </View>
)

const styles = StyleSheet.create({
  top: { gap: 14 },
  chips: { gap: 8 },
  invite: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    backgroundColor: palette.accentSoft,
  },
  texts: { flex: 1, gap: 2 },
  inviteTitle: { fontSize: 14.5, lineHeight: 21, fontWeight: '800', color: palette.text },
  inviteBody: { fontSize: 12.5, lineHeight: 18, color: palette.textSoft },
  pill: { ...PILL, paddingHorizontal: 14, paddingVertical: 7, fontSize: 13, lineHeight: 18 },
})
