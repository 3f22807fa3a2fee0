/*
 * Plain data for a menu of tools: two titled groups of four entries each, in the order of the
 * arrays. Each path is typed as a ToolPath, so a route outside that type fails the type check
 * instead of leading nowhere when it is pressed.
 */
import type { GlyphName } from '@/ui/Glyph'
import type { ToolPath } from '../access/toolAccess'

export interface ToolEntry {
  label: string
  icon: GlyphName
  path: ToolPath
}

export const TOOL_GROUPS: { title: string; entries: ToolEntry[] }[] = [
  {
    title: '比赛常用',
    entries: [
      { label: 'GPS 对时', icon: 'timer-outline', path: '/tools/clock' },
      { label: '里程表', icon: 'speedometer-outline', path: '/tools/tripmaster' },
      { label: '规律赛', icon: 'pulse-outline', path: '/tools/regularity' },
      { label: '时间卡', icon: 'document-text-outline', path: '/tools/time-control' },
    ],
  },
  {
    title: '导航与辅助',
    entries: [
      { label: '航向表', icon: 'navigate-outline', path: '/tools/heading' },
      { label: '罗盘坐标', icon: 'compass-outline', path: '/tools/compass' },
      { label: '秒表', icon: 'stopwatch-outline', path: '/tools/stopwatch' },
      { label: '倾角海拔', icon: 'trending-up-outline', path: '/tools/incline' },
    ],
  },
]
