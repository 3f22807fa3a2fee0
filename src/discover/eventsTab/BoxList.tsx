import { type ReactNode, useState } from 'react'
import { FlatList, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { palette, SecondaryButton } from '@/ui/screenKit'
import { Box } from './Box'

const FOLDED_BOXES = 6

interface BoxListProps {
  /** The event of the roadbook. The boxes of another event begin folded. */
  eventId: string | null
  items: RoadbookItem[]
  /** What stands on the page above the boxes. */
  children: ReactNode
  contentStyle: StyleProp<ViewStyle>
}

/** A page that ends with a roadbook's boxes: the first few, or all. A roadbook may have hundreds, so only those near the screen are drawn. */
export function BoxList({ eventId, items, children, contentStyle }: BoxListProps) {
  const [unfoldedEvent, setUnfoldedEvent] = useState<string | null>(null)
  const unfolded = unfoldedEvent === eventId
  const folds = items.length > FOLDED_BOXES
  return (
    <FlatList
      data={unfolded ? items : items.slice(0, FOLDED_BOXES)}
      keyExtractor={(item) => String(item.id)}
      renderItem={({ item }) => <Box hasPictures item={item} />}
      ItemSeparatorComponent={Gap}
      initialNumToRender={FOLDED_BOXES}
      windowSize={7}
      maxToRenderPerBatch={4}
      updateCellsBatchingPeriod={16}
      showsVerticalScrollIndicator={unfolded}
      contentContainerStyle={[contentStyle, styles.page]}
      ListHeaderComponent={<View style={styles.above}>{children}</View>}
      ListFooterComponent={
        folds ? (
          <View style={styles.foot}>
            {unfolded ? null : <Text style={styles.note}>当前只预览前 6 个节点，完整阅读可继续在此页向下扩展。</Text>}
            <SecondaryButton
              label={unfolded ? '收起' : `展开全部 ${items.length} 个节点`}
              icon={unfolded ? 'chevron-up' : 'chevron-down'}
              onPress={() => setUnfoldedEvent(unfolded ? null : eventId)}
            />
          </View>
        ) : null
      }
    />
  )
}

const Gap = () => <View style={styles.gap} />

const styles = StyleSheet.create({
  page: { gap: 0 },
  above: { gap: 16, paddingBottom: 12 },
  gap: { height: 12 },
  foot: { gap: 12, paddingTop: 12 },
  note: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
