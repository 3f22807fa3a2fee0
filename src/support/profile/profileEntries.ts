/*
 * Turns what is known about the user into the grouped rows of the profile tab, as plain data with
 * a label, an icon and something to open. Nothing is fetched or remembered here: the caller passes
 * the news in, and the contact store is called only when a row is tapped. Marks and values that
 * don't apply are left out of the object instead of being set to empty.
 */
import type { Href } from 'expo-router'
import { describePreferences, type TravelPreferences } from '@/accounts/preferences/travelPreferences'
import type { GlyphName } from '@/ui/Glyph'
import { openContact, openHostEvent } from '../contact/contactStore'
import { isAllSynced } from '../dataSync/useSyncLine'

interface ProfileEntry {
  label: string
  icon: GlyphName
  value?: string
  /**
   * For the sync row the tone follows from the text itself: isAllSynced(syncLine) gives 'ok', any
   * other line 'warn'.
   */
  valueTone?: 'ok' | 'warn' | 'accent'
  /** What new thing waits behind the row. */
  dot?: string
  /** A page, or what is done instead. */
  opens: Href | (() => void)
}

export interface ProfileEntryGroup {
  title?: string
  entries: ProfileEntry[]
}

interface ProfileNews {
  /**
   * Null drops the whole row, so the last group then begins with 报名资料.
   */
  preferences: TravelPreferences | null
  /** Null until it is known what the phone still holds. */
  syncLine: string | null
  /**
   * Fills both the value and the dot: 2 gives "2 条新回复", while 0 adds neither.
   */
  unreadReplies: number
  hasUpdate: boolean
}

/** The row that is there without a sign-in as well. */
export const HOST_EVENT = {
  label: '我想办活动',
  icon: 'flag-outline',
  value: '免费咨询',
  valueTone: 'accent',
  opens: () => openHostEvent('app-profile'),
} as const

/** Everything personal that the profile tab leads to. Each area adds its line here. */
export const profileEntries = ({
  preferences,
  syncLine,
  unreadReplies,
  hasUpdate,
}: ProfileNews): ProfileEntryGroup[] => [
  {
    title: '我的内容',
    entries: [
      { label: '赛事档案', icon: 'trophy-outline', opens: '/results-archive' },
      { label: '探索足迹', icon: 'footsteps-outline', opens: '/explore-history' },
      { label: '我的旅程故事', icon: 'book-outline', opens: '/stories' },
      { label: '我的投稿', icon: 'paper-plane-outline', opens: '/site-submissions' },
      { label: '头像图鉴', icon: 'happy-outline', opens: '/avatar' },
    ],
  },
  {
    entries: [
      HOST_EVENT,
      {
        label: '反馈问题',
        icon: 'create-outline',
        ...(unreadReplies > 0 && { value: `${unreadReplies} 条新回复`, dot: '有新回复' }),
        opens: () => openContact('feedback', 'app-profile'),
      },
    ],
  },
  {
    entries: [
      ...(preferences ? [preferencesEntry(preferences)] : []),
      { label: '报名资料', icon: 'id-card-outline', opens: '/registration-profile' },
      {
        label: '数据同步',
        icon: 'cloud-upload-outline',
        ...(syncLine && { value: syncLine, valueTone: isAllSynced(syncLine) ? 'ok' : 'warn' }),
        opens: '/data-sync',
      },
      { label: '通知设置', icon: 'notifications-outline', opens: '/notification-settings' },
      { label: '设置', icon: 'settings-outline', ...(hasUpdate && { dot: '有新版本' }), opens: '/settings' },
    ],
  },
]

/**
 * Declared after its caller, which works because profileEntries is called only once the module has
 * loaded.
 */
const preferencesEntry = (preferences: TravelPreferences): ProfileEntry => ({
  label: '出行偏好',
  icon: 'compass-outline',
  opens: '/preferences',
  value: describePreferences(preferences),
})
