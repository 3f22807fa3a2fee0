/*
 * Holds the limits of a contribution and decides, step by step, whether a draft may go on. Each
 * check takes the whole draft and returns the first message that applies, or null when its step is
 * done. `stepError` picks the check by the step's index, and `firstInvalidStep` walks the steps in
 * order to find where the user has to return to. The pickers of the line step use some of the same
 * limits.
 */
import { squeeze } from '@/accounts/profile/profileText'
import { characterCount } from '@/ui/texts/counts'
import { isFilled, type RouteDraft } from './routeDraft'

// What the wizard asks for, step by step.

export const STEPS = ['线怎么走', '基本信息', '为什么推荐', '照片', '确认提交'] as const

export const NAME_MAX = 20
export const TAGLINE_MAX = 30
export const HIGHLIGHT_MAX = 30
export const MAX_HIGHLIGHTS = 5
export const TEXT_MAX = 1000
export const AUTHOR_MAX = 16
export const MAX_PHOTOS = 9
/** Places between the start and the end. */
export const MAX_VIA = 8
export const FILE_MAX_BYTES = 10 * 1024 * 1024
/**
 * Lower case and without the dot, because the file picker lowers a name's ending before it looks
 * it up here.
 */
export const FILE_EXTENSIONS = ['gpx', 'kml', 'kmz', 'geojson', 'docx', 'pdf', 'txt', 'md', 'jpg', 'jpeg', 'png']
/** How much of a line the server hides at both ends: people start at home. */
export const TRIM_ENDS_M = 500

const AUTHOR_MIN = 2
/**
 * Both bounds are allowed themselves: 500 m and 500,000 m pass. The messages in `lineError` spell
 * the kilometres out, so change them together with these.
 */
const SHORTEST_M = 500
const LONGEST_M = 500_000

/**
 * Outer spaces don't count towards a limit, so a text of 20 characters and a trailing space still
 * fits `NAME_MAX`.
 */
const lengthOf = (text: string): number => characterCount(text.trim())

export const CONTRIBUTION_TERMS = [
  '投稿的文字、照片和路线是你自己的，或者你有权分享。',
  '平台可以在 App、官网和宣传中免费使用、修改和润色这些内容，路线详情会一直保留你的署名。',
  '是否采纳由平台决定；采纳后得到的探索值不能兑换现金。',
  '不收违法或危险的路线，不收广告，也不收别人的内容。',
  '起点和终点附近的轨迹会自动隐去，完整轨迹只有审核人员看得到；没有采纳的投稿，轨迹在 90 天后删除。',
  '上线后发现违规的，平台可以撤销采纳、收回探索值并下线路线。',
]

/** What is wrong with the name that a route is shown under; null when nothing is. */
export function validateAuthorName(text: string): string | null {
  const name = squeeze(text)
  if (lengthOf(name) < AUTHOR_MIN) return `署名至少 ${AUTHOR_MIN} 个字。`
  if (lengthOf(name) > AUTHOR_MAX) return `署名最多 ${AUTHOR_MAX} 个字。`
  // The first pattern refuses whatever begins with those words, the second only a whole name:
  // 用户123 is refused, 用户123a passes.
  if (/^Ranvik用户|^用户[0-9]+$/.test(name)) return '请换一个署名，不能用系统给的默认昵称。'
  // Seven digits in a row are refused wherever they stand; six pass.
  return /[0-9]{7}/.test(name) ? '署名里不要放手机号等联系方式。' : null
}

function lineError({ source, sourceFile, places, line, distanceM }: RouteDraft): string | null {
  if (source === null) return '先选一种方式把线画出来。'
  // Has to come before the checks of the line: an uploaded file leaves `line` empty, so it would
  // never pass them.
  if (source === 'file') return sourceFile ? null : '先选一个文件上传。'
  if (source === 'places' && places.length < 2) return '至少要有起点和终点。'
  if (line.length < 2) return source === 'places' ? '点「生成路线」把线规划出来。' : '还没有线。'
  // An unknown distance passes both limits.
  if (distanceM !== null && distanceM < SHORTEST_M) return '线太短了，至少 0.5 公里。'
  return distanceM !== null && distanceM > LONGEST_M ? '线太长了，500 公里以内。' : null
}

function basicsError({ intendedUse, name, transport }: RouteDraft): string | null {
  if (intendedUse === null) return '选一下这条路线适合「旅游探索」还是「专业比赛」。'
  if (!isFilled(name)) return '给路线起个名字。'
  if (lengthOf(name) > NAME_MAX) return `名称最多 ${NAME_MAX} 个字。`
  return transport === null ? '选一下交通方式。' : null
}

function pitchError({ tagline, highlights, description, notice }: RouteDraft): string | null {
  if (!isFilled(tagline)) return '写一句话卖点。'
  if (lengthOf(tagline) > TAGLINE_MAX) return `卖点最多 ${TAGLINE_MAX} 个字。`
  if (!highlights.some(isFilled)) return '至少写一条亮点。'
  // Blank highlights are let through here as long as one is filled.
  if (highlights.some((highlight) => lengthOf(highlight) > HIGHLIGHT_MAX)) return `每条亮点最多 ${HIGHLIGHT_MAX} 个字。`
  return Math.max(lengthOf(description), lengthOf(notice)) > TEXT_MAX ? `介绍和注意事项各 ${TEXT_MAX} 字以内。` : null
}

function photosError({ photos, photosOwned }: RouteDraft): string | null {
  // Another device may have added some.
  if (photos.length > MAX_PHOTOS) return `最多 ${MAX_PHOTOS} 张照片，请删掉几张。`
  // Without photos there is nothing to confirm.
  return photos.length > 0 && !photosOwned ? '勾选「这些照片是我拍的」。' : null
}

/**
 * In the order of `STEPS`, which is how `stepError` finds them. An index without a check counts as
 * done, so a new step needs its entry at the same place.
 */
const CHECKS: ((draft: RouteDraft) => string | null)[] = [
  lineError,
  basicsError,
  pitchError,
  photosError,
  ({ authorName, agreed }) => validateAuthorName(authorName) ?? (agreed ? null : '请先勾选《路线贡献说明》。'),
]

/** What a step still lacks; null when it is done. */
export const stepError = (draft: RouteDraft, step: number): string | null => CHECKS[step]?.(draft) ?? null

export function firstInvalidStep(draft: RouteDraft): { step: number; message: string } | null {
  for (const step of STEPS.keys()) {
    const message = stepError(draft, step)
    if (message) return { step, message }
  }
  return null
}
