import type { ReactNode } from 'react'
import { StyleSheet, Text, type TextStyle, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Segments } from '@/ui/Segments'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { isDarkTheme, palette } from '@/ui/theme'
import { formatPublishState } from './resultFormats'
import type { ResultState } from './resultRecords'

// The pieces that all pages of results share.

/** The colour of preliminary results. On white it has to be darker to be read. */
export const PUBLISH_BLUE = isDarkTheme ? '#89B5FF' : '#2563C9'

/** Digits of one width, so that times stand in columns. */
export const MONO: TextStyle = { fontVariant: ['tabular-nums'] }

/** An opacity that is appended to a six-digit colour. */
const TINT = '1F'

export function StateBadge({ state, preliminary }: { state: ResultState; preliminary: boolean }) {
  const label = formatPublishState(state, preliminary)
  if (state !== 'published') return <SmallTag label={label} />
  const color = preliminary ? PUBLISH_BLUE : palette.success
  return (
    <SmallTag
      label={label}
      icon={preliminary ? 'time-outline' : 'checkmark-circle-outline'}
      colors={{ color, backgroundColor: `${color}${TINT}` }}
    />
  )
}

export const PublishChip = ({ preliminary }: { preliminary: boolean }) => (
  <StateBadge state="published" preliminary={preliminary} />
)

interface ResultsTopBarProps {
  /** In place of the usual way back. */
  onBack?: () => void
  /** Where the way back leads. */
  label?: string
  trailing?: ReactNode
}

export const ResultsTopBar = ({ onBack, label = '成绩', trailing }: ResultsTopBarProps) => (
  <PageTopBar back={label} onBack={onBack}>
    {trailing}
  </PageTopBar>
)

export type StandingsTab = 'personal' | 'group'

const TABS: { key: StandingsTab; label: string }[] = [
  { key: 'personal', label: '个人成绩' },
  { key: 'group', label: '组别成绩' },
]

export const ResultsSegment = (props: { value: StandingsTab; onChange: (tab: StandingsTab) => void }) => (
  <Segments options={TABS} {...props} />
)

export const ShareResultButton = ({ onPress }: { onPress: () => void }) => (
  <TopButton icon="share-social-outline" label="分享" spoken="生成成绩分享图" onPress={onPress} />
)

export const StoryEntryButton = ({ onPress }: { onPress: () => void }) => (
  <TopButton icon="book-outline" label="故事" spoken="旅程故事" onPress={onPress} />
)

interface TopButtonProps {
  icon: GlyphName
  label: string
  spoken: string
  onPress: () => void
}

const TopButton = ({ icon, label, spoken, onPress }: TopButtonProps) => (
  <Tappable aria-label={spoken} hitSlop={4} onPress={onPress} style={styles.topButton}>
    <View style={styles.pill}>
      <Glyph name={icon} size={15} color={palette.accentText} />
      <Text style={styles.pillLabel}>{label}</Text>
    </View>
  </Tappable>
)

/** A line in place of what is still on its way. */
export const MutedLine = ({ text }: { text: string }) => <Text style={styles.muted}>{text}</Text>

const styles = StyleSheet.create({
  topButton: { minHeight: 44, justifyContent: 'center' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 999,
    backgroundColor: palette.accentSoft,
  },
  pillLabel: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.accentText },
  muted: { paddingVertical: 24, textAlign: 'center', fontSize: 14, lineHeight: 21, color: palette.textMuted },
})
