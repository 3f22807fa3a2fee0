// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { fetchExploreActivities } from '@/explore/catalogue/catalogueApi'
import { devServer } from '../../test/devServer'
import { AnytimeCard } from './catalogue/AnytimeCard'
import { DiscoverScreen } from './DiscoverScreen'
import { ActivityResult } from './search/ResultRow'

afterEach(() => {
  cleanup()
  devServer().moods.calm()
})

test('when only one half of the catalogue comes, the page says so and can fetch the other', async () => {
  // Only the first request for the public events is refused, so the tap on 重试 finds them. The
  // activities come at once, which is why their section and the failure note stand on the page
  // together.
  devServer().moods.refuse(503, { path: '/public-events', times: 1 })
  render(<DiscoverScreen />)
  await screen.findByText('随时出发')
  await screen.findByText('没加载出来')
  expect(screen.queryByText('新的活动发布后会出现在这里。')).toBeNull()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('雅丹魔鬼城穿越体验赛')
  await waitFor(() => expect(screen.queryByText('没加载出来')).toBeNull())
})

test('an activity that is over says so, in the catalogue and among what was found', async () => {
  const [activity] = await fetchExploreActivities()
  if (!activity) throw new Error('No activities')
  // The activity runs from 1 May to 2 May, midnight UTC. Noon on 1 May lies within that, 3 May a
  // day after the end.
  const over = { ...activity, status: 'published', startTime: '2026-05-01T00:00:00Z', endTime: '2026-05-02T00:00:00Z' }
  const show = (now: string) =>
    render(
      <>
        <AnytimeCard activity={over} now={Date.parse(now)} onPress={() => {}} />
        <ActivityResult activity={over} now={Date.parse(now)} onPress={() => {}} />
      </>,
    )
  show('2026-05-01T12:00:00Z')
  expect(screen.queryAllByText(/已结束/)).toHaveLength(0)
  cleanup()
  show('2026-05-03T00:00:00Z')
  // Two matches, one from the catalogue card and one from the search result. The cleanup before
  // the second drawing keeps the first out of the count.
  expect(screen.queryAllByText(/已结束/)).toHaveLength(2)
})
