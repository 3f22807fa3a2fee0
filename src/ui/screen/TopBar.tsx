import type { ReactNode } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { useGoBack } from './goBack'

interface TopBarProps {
  title: string
  /** The tab that the page belongs to, for when it was opened first. */
  home?: Parameters<typeof useGoBack>[0]
  /** Stands at the right end. */
  children?: ReactNode
}

/** The way back, with the page's title in the middle. The first child of a page. */
export function TopBar({ title, home, children }: TopBarProps) {
  const goBack = useGoBack(home)
  return (
    <View style={styles.bar}>
      <View style={styles.side}>
        <Pressable role="button" onPress={goBack} style={({ pressed }) => [styles.back, pressed && styles.pressed]}>
          <Glyph name="chevron-back" size={20} color={palette.textSoft} />
          <Text style={styles.backLabel}>返回</Text>
        </Pressable>
      </View>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <View style={[styles.side, styles.end]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  side: { flex: 1, alignItems: 'flex-start' },
  end: { alignItems: 'flex-end' },
  back: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 2, marginLeft: -6, paddingRight: 6 },
  pressed: { opacity: 0.6 },
  backLabel: { fontSize: 14, lineHeight: 20, color: palette.textSoft },
  title: { flexShrink: 1, fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
})
