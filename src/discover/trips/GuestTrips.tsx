import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { openTab } from '@/ui/screen/openTab'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { HomeTopBar } from '../home/HomeHeader'
import { BrandStrip } from './BrandStrip'

const REASONS: { icon: GlyphName; title: string; body: string }[] = [
  { icon: 'book-outline', title: '跟着路书走', body: '提前下载，没信号的地方也能用' },
  { icon: 'navigate-outline', title: '记下每一段路', body: '轨迹自动记录，回到有网的地方再上传' },
  { icon: 'trophy-outline', title: '看成绩，写故事', body: '跑完就能看名次，再把这一程写下来' },
]

/** The trips tab for who isn't signed in: what signing in is good for. */
export function GuestTrips() {
  const signIn = () => openTab('profile')
  return (
    <>
      <HomeTopBar onLogin={signIn} />
      <BrandStrip />
      <Text role="heading" style={styles.heading}>
        登录后，你可以
      </Text>
      <View style={styles.card}>
        {REASONS.map(({ icon, title, body }, index) => (
          <View key={title} style={[styles.row, index < REASONS.length - 1 && styles.divided]}>
            <Glyph name={icon} size={22} color={palette.accent} />
            <View style={styles.texts}>
              <Text style={styles.title}>{title}</Text>
              <Text style={styles.body}>{body}</Text>
            </View>
          </View>
        ))}
      </View>
      <PrimaryButton label="登录 / 注册" onPress={signIn} />
    </>
  )
}

const styles = StyleSheet.create({
  heading: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  card: { borderRadius: 18, borderWidth: 1, borderColor: palette.border, backgroundColor: palette.surface },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 16 },
  divided: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: palette.border },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  body: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
