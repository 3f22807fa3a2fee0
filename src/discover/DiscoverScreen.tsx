import { StyleSheet, Text, View } from 'react-native'
import { BrowseModeBanner } from '@/consent/ConsentNotices'
import { CoverHeader, ScreenHeader } from '@/ui/covers'
import { AppScreen, palette } from '@/ui/screenKit'

/** The first tab. The catalogue of public events and routes will stand below the picture. */
export function DiscoverScreen() {
  return (
    <AppScreen>
      <ScreenHeader title="发现" />
      <BrowseModeBanner />
      <View style={styles.card}>
        <CoverHeader height={260} inset={18} radius={24} surface={palette.surface} fallbackIndex={1} />
        <Text style={styles.title}>沿着路书，去没去过的地方</Text>
        <Text style={styles.body}>公开活动和探索路线的目录还没有开放。你加入的活动在“行程”里。</Text>
      </View>
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  card: {
    gap: 6,
    padding: 18,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  title: { color: palette.text, fontSize: 20, lineHeight: 28, fontWeight: '800' },
  body: { color: palette.textSoft, fontSize: 14, lineHeight: 21 },
})
