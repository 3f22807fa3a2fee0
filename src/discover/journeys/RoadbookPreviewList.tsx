/*
 * Previews the roadbook of the chosen stage inside its panel, or sends the user to the trips tab
 * if there is none. It takes the fields of `Journey` as props and holds no state.
 */
import { router } from 'expo-router'
import { openTab } from '@/ui/screen/openTab'
import { EmptyState, SecondaryButton } from '@/ui/screenKit'
import { Box, CurrentPlace } from '../eventsTab/Box'
import type { Journey } from './useJourney'

/**
 * Counted from the start, not around the current box. At index 9 none of the six is marked, though
 * `CurrentPlace` still receives the box.
 */
const PREVIEWED = 6

/** Where the drive is, and the first boxes of its roadbook. */
export function RoadbookPreviewList({ roadbook, currentItem, summary, canEnter }: Journey) {
  if (!roadbook) {
    return (
      <EmptyState
        icon="download-outline"
        title="还没有可执行路书"
        body="先从「行程」进入已加入的活动并下载路书，再开始赛段执行。"
        action={<SecondaryButton label="返回行程" icon="home-outline" onPress={() => openTab('trips')} />}
      />
    )
  }
  // The current box is found by identity, which works because `useJourney` takes `currentItem` out
  // of this same `items` array. A copied item would go unmarked.
  return (
    <>
      <CurrentPlace label="当前位置" place={summary} item={currentItem} />
      {roadbook.items.slice(0, PREVIEWED).map((item) => (
        <Box key={String(item.id)} item={item} isCurrent={item === currentItem} />
      ))}
      {canEnter ? (
        <SecondaryButton label="回到当前位置" icon="locate-outline" onPress={() => router.push('/roadbook-mode')} />
      ) : null}
    </>
  )
}
