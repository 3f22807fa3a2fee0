/*
 * Builds the link groups of the profile tab as plain data, which the screen turns into list rows.
 * Two inputs shape the second group: without preferences their row is left out, and without a sync
 * line the sync row stays but shows no value.
 */
import type { Href } from 'expo-router'
import { describePreferences, type TravelPreferences } from '@/accounts/preferences/travelPreferences'
import { isAllSynced } from '@/support/dataSync/useSyncLine'
import type { GlyphName } from '@/ui/Glyph'

/**
 * The screen takes `route` out for navigation and spreads the rest onto the row, so a field added
 * here reaches the row as a prop. Labels serve as React keys and must stay unique within a group.
 */
interface ProfileEntry {
  label: string
  icon: GlyphName
  route: Href
  value?: string
  /**
   * On the sync row this is set together with `value`: 'ok' when the line says that all is synced,
   * 'warn' for any other line.
   */
  valueTone?: 'ok' | 'warn'
}

/**
 * The screen keys a group by its first entry's label and skips a group with no entries.
 */
export interface ProfileEntryGroup {
  title?: string
  entries: ProfileEntry[]
}

/** Everything personal that the profile tab leads to. Each area adds its line here. */
export const profileEntries = (preferences: TravelPreferences | null, syncLine: string | null): ProfileEntryGroup[] => [
  {
    title: '我的内容',
    entries: [
      { label: '赛事档案', icon: 'trophy-outline', route: '/results-archive' },
      { label: '探索足迹', icon: 'footsteps-outline', route: '/explore-history' },
      { label: '我的旅程故事', icon: 'book-outline', route: '/stories' },
      { label: '我的投稿', icon: 'paper-plane-outline', route: '/site-submissions' },
      { label: '头像图鉴', icon: 'happy-outline', route: '/avatar' },
    ],
  },
  {
    entries: [
      ...(preferences ? [preferencesEntry(preferences)] : []),
      { label: '报名资料', icon: 'id-card-outline', route: '/registration-profile' },
      {
        label: '数据同步',
        icon: 'cloud-upload-outline',
        route: '/data-sync',
        ...(syncLine && { value: syncLine, valueTone: isAllSynced(syncLine) ? 'ok' : 'warn' }),
      },
      { label: '通知设置', icon: 'notifications-outline', route: '/notification-settings' },
    ],
  },
]

/**
 * Declared below its user, which works because `profileEntries` calls it only when run, not while
 * the module loads.
 */
const preferencesEntry = (preferences: TravelPreferences): ProfileEntry => ({
  label: '出行偏好',
  icon: 'compass-outline',
  route: '/preferences',
  value: describePreferences(preferences),
})
