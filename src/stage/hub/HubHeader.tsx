/*
 * Draws the top of an event's hub: the way back, a small line with the crew's number and group,
 * the title and the row of tabs. It keeps no state: the parent says which tab is chosen, and a
 * press hands the tab's key back through onTab.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import type { StageTask } from '@/events/stageTasks'
import { Glyph } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { HUB_TABS, type HubTab } from './hubRules'

interface HubHeaderProps {
  title: string
  tasks: readonly StageTask[]
  /**
   * For a demo event 'ranking' would mark no tab as selected, because that one is left out of the
   * row.
   */
  tab: HubTab
  /** A demo event has no ranking. */
  isDemo: boolean
  onTab: (tab: HubTab) => void
}

function eyebrowOf(tasks: readonly StageTask[]): string {
  // The first task with a number or a group supplies both, so the two are never mixed from
  // different stages.
  const own = tasks.find(({ assignment }) => assignment?.bibNo || assignment?.groupName)?.assignment
  // Number 12 in group A reads '#12 · A', and a group without a number just 'A'. With neither, the
  // line falls back to '赛事主页'.
  return [own?.bibNo && `#${own.bibNo}`, own?.groupName].filter(Boolean).join(' · ') || '赛事主页'
}

export function HubHeader({ title, tasks, tab, isDemo, onTab }: HubHeaderProps) {
  const goBack = useGoBack('trips')
  return (
    <>
      <View style={styles.bar}>
        <Tappable aria-label="返回" onPress={goBack} style={styles.back}>
          <Glyph name="chevron-back" size={24} color={palette.text} />
        </Tappable>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.eyebrow}>
            {eyebrowOf(tasks)}
          </Text>
          <Text role="heading" aria-level={1} numberOfLines={2} style={styles.title}>
            {title}
          </Text>
        </View>
      </View>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
        <View role="tablist" style={styles.tabs}>
          {HUB_TABS.filter(({ key }) => !isDemo || key !== 'ranking').map(({ key, label }) => (
            <Tappable
              key={key}
              role="tab"
              aria-selected={key === tab}
              onPress={() => onTab(key)}
              style={[styles.tab, key === tab && styles.selected]}
            >
              <Text style={[styles.label, key === tab && styles.selectedLabel]}>{label}</Text>
            </Tappable>
          ))}
        </View>
      </ScrollView>
    </>
  )
}

/**
 * Each tab has its 3 units of underline from the start, transparent until selected, so labels
 * don't move when the choice changes. Tabs grow to fill a wide screen and scroll on a narrow one.
 * The 24 wide arrow sits in a 48 wide touch area, 12 in from the side, and marginLeft -14 pulls it
 * back to the edge.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 4, marginTop: -12 },
  back: { width: 48, height: 48, marginLeft: -14, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
  eyebrow: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.accentText },
  title: { fontSize: 20, lineHeight: 27, fontWeight: '800', color: palette.text },
  strip: { flexGrow: 1 },
  tabs: { flexGrow: 1, flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: palette.border },
  tab: {
    flexGrow: 1,
    minWidth: 56,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomWidth: 3,
    borderBottomColor: 'transparent',
  },
  selected: { borderBottomColor: palette.accent },
  label: { fontSize: 15, fontWeight: '600', color: palette.textMuted },
  selectedLabel: { fontWeight: '800', color: palette.text },
})
