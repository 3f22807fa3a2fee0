import type { GlyphName } from '@/ui/Glyph'

interface Tool {
  label: string
  icon: GlyphName
  /** Where it stands in the panel. */
  group: '比赛常用' | '导航与辅助'
  /** The tool reads the position, and so wants a signed-in user and the permission. */
  location: boolean
}

/** Every rally tool, in the panel's order. Its lock, its place there and its page's session follow from its row. */
export const TOOLS = {
  '/tools/clock': { label: 'GPS 对时', icon: 'timer-outline', group: '比赛常用', location: true },
  '/tools/tripmaster': { label: '里程表', icon: 'speedometer-outline', group: '比赛常用', location: true },
  '/tools/regularity': { label: '规律赛', icon: 'pulse-outline', group: '比赛常用', location: true },
  '/tools/time-control': { label: '时间卡', icon: 'document-text-outline', group: '比赛常用', location: false },
  '/tools/heading': { label: '航向表', icon: 'navigate-outline', group: '导航与辅助', location: true },
  '/tools/compass': { label: '罗盘坐标', icon: 'compass-outline', group: '导航与辅助', location: true },
  '/tools/stopwatch': { label: '秒表', icon: 'stopwatch-outline', group: '导航与辅助', location: false },
  '/tools/incline': { label: '倾角海拔', icon: 'trending-up-outline', group: '导航与辅助', location: true },
} as const satisfies Record<string, Tool>

export type ToolPath = keyof typeof TOOLS
type LoginToolPath = { [Path in ToolPath]: (typeof TOOLS)[Path]['location'] extends true ? Path : never }[ToolPath]

export const TOOL_PATHS = Object.keys(TOOLS) as ToolPath[]

const isLoginTool = (path: string): path is LoginToolPath =>
  Object.hasOwn(TOOLS, path) && TOOLS[path as ToolPath].location

/** @public */
export const LOGIN_TOOL_PATHS: readonly LoginToolPath[] = TOOL_PATHS.filter(isLoginTool)

export const toolNeedsLogin = (path: string): boolean => isLoginTool(path)

// The tool that was chosen before the sign-in.
let remembered: LoginToolPath | null = null

export function rememberToolAfterLogin(path: string): void {
  remembered = isLoginTool(path) ? path : null
}

/** Gives that tool, once. */
export function takeToolAfterLogin(): LoginToolPath | null {
  const path = remembered
  remembered = null
  return path
}
