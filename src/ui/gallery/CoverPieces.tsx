/*
 * Shows sample page headers and covers together on one screen, with fixed texts and buttons that
 * do nothing, so that their looks can be compared. A short title with a subtitle stands above a
 * long one without, then the same card follows once for each shade, and two plain covers close the
 * page.
 */
import { StyleSheet, Text, View } from 'react-native'
import { CoverHeader, DISPLAY_NUMBER, EventCover, ScreenHeader } from '../covers'
import { AppScreen, palette, SecondaryButton, StatusTag } from '../screenKit'

export function CoverPieces() {
  // `as const` keeps the two shades as literal types instead of plain strings. The index doubles
  // as `fallbackIndex`, so the cards differ in that as well as in shade.
  return (
    <AppScreen compactTop hideAuthButton>
      <ScreenHeader
        title="发现"
        subtitle="附近 200 公里内的活动"
        right={<SecondaryButton label="筛选" icon="options-outline" size="compact" onPress={() => {}} />}
      />
      <ScreenHeader
        title="标题很长的页面也要完整显示出来"
        right={<SecondaryButton label="筛选" size="compact" onPress={() => {}} />}
      />
      {(['tall', 'low'] as const).map((shade, index) => (
        <View key={shade} style={styles.card}>
          <CoverHeader
            height={230}
            inset={18}
            radius={24}
            surface={palette.surface}
            shade={shade}
            fallbackIndex={index}
          >
            <StatusTag label="报名中" onImage />
            <Text style={[styles.number, DISPLAY_NUMBER]}>SS3 08:24:16</Text>
          </CoverHeader>
          <Text style={styles.text}>封面在这里融进卡片。</Text>
        </View>
      ))}
      <View style={styles.covers}>
        <EventCover coverImageUrl="" fallbackIndex={0} style={styles.cover} />
        <EventCover coverImageUrl="/no-such-picture.png" fallbackIndex={1} style={styles.cover} />
      </View>
    </AppScreen>
  )
}

/**
 * The card's padding of 18, radius of 24 and background repeat the `inset`, `radius` and `surface`
 * given to CoverHeader above. Change them together, or the cover and its card no longer match.
 */
const styles = StyleSheet.create({
  card: {
    gap: 8,
    padding: 18,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  number: { fontSize: 34, color: palette.text },
  text: { fontSize: 14, color: palette.textSoft },
  covers: { flexDirection: 'row', gap: 10 },
  cover: { flex: 1, height: 110, borderRadius: 14 },
})
