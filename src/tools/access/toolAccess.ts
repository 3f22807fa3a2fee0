// Which tools want a signed-in user, and the one that was chosen before the sign-in.

export type ToolPath =
  | '/tools/clock'
  | '/tools/tripmaster'
  | '/tools/regularity'
  | '/tools/heading'
  | '/tools/compass'
  | '/tools/incline'
  | '/tools/stopwatch'
  | '/tools/time-control'

/** They read the position. */
export const LOGIN_TOOL_PATHS = [
  '/tools/clock',
  '/tools/tripmaster',
  '/tools/regularity',
  '/tools/heading',
  '/tools/compass',
  '/tools/incline',
] as const satisfies ToolPath[]

type LoginToolPath = (typeof LOGIN_TOOL_PATHS)[number]

const isLoginTool = (path: string): path is LoginToolPath => (LOGIN_TOOL_PATHS as readonly string[]).includes(path)

export const toolNeedsLogin = (path: string): boolean => isLoginTool(path)

let remembered: LoginToolPath | null = null

export function rememberToolAfterLogin(path: string): void {
  remembered = isLoginTool(path) ? path : null
}

/** Gives it once. */
export function takeToolAfterLogin(): LoginToolPath | null {
  const path = remembered
  remembered = null
  return path
}
