/*
 * Draws the tutorial pictures as SVG and renders them to PNG. LESSON_PICTURES describes each
 * picture by name, with card and cover filling in the common sizes. drawLesson divides the height
 * among the steps, writes one white panel for each and keeps the finished PNG in a map, so that
 * each name is rendered once.
 */
import { Resvg } from '@resvg/resvg-js'

// The pictures of the tutorials, drawn when they are first asked for.

interface Drawing {
  width: number
  height: number
  /** From the top: what is large, what explains it. */
  steps: { title: string; body: string }[]
  tone: string
  /** By how much the words stand above the middle. */
  rise?: number
}

/**
 * The words are Chinese, so fonts that have these characters come before the general fallback.
 * They are taken from the system when rendering.
 */
const FONTS = 'Noto Sans CJK SC, PingFang SC, Microsoft YaHei, sans-serif'

const card = (title: string, body: string, tone: string): Drawing => ({
  width: 960,
  height: 720,
  steps: [{ title, body }],
  tone,
})
/** With the title at the top: a video's button stands in the middle. */
const cover = (title: string, tone: string): Drawing => ({
  ...card(title, ' ', tone),
  width: 640,
  height: 360,
  rise: 90,
})

export const LESSON_PICTURES: Record<string, Drawing> = {
  'cover-boxes': cover('路书怎么看', '#FF5A1F'),
  'cover-before': cover('出发前', '#2F6B4F'),
  'cover-day': cover('赛段当天', '#3B5B8C'),
  'cover-sounds': cover('听懂提示音', '#7A4B2A'),
  'day-1': card('1. 到发车区排队', '显示「已在发车区域内」，说明定位正常', '#3B5B8C'),
  'day-2': card('2. 做一次出发检查', '定位、电量、网络，缺什么会告诉你怎么补', '#2F6B4F'),
  'day-3': card('3. 等倒计时', '在发车区域内开着这一页，到点自动进入路书', '#FF5A1F'),
  'day-4': card('4. 到终点确认结束', '点「结束赛段」并确认，联网后自动补传', '#7A4B2A'),
  'day-all': {
    width: 600,
    height: 2200,
    tone: '#3B5B8C',
    steps: [
      { title: '前一晚', body: '充满电，下载路书' },
      { title: '发车前', body: '到发车区，做出发检查' },
      { title: '发车', body: '在发车区域内，倒计时结束自动进入路书' },
      { title: '路上', body: '看格子，过点会响一声' },
      { title: '终点', body: '点「结束赛段」，等数据传完' },
      { title: '当晚', body: '「数据同步」显示全部已同步' },
    ],
  },
  'before-check': card('电量 80% 以上再出发', '屏幕常亮开六个小时，要用掉一半以上的电', '#2F6B4F'),
}

/**
 * Finished pictures by name. A change to a drawing while the server runs does not show once its
 * picture is in here.
 */
const drawn = new Map<string, Buffer>()

/**
 * Gives null for a name that has no drawing, which the route turns into a 404.
 */
export function drawLesson(name: string): Buffer | null {
  const drawing = LESSON_PICTURES[name]
  if (!drawing) return null
  const { width, height, steps, tone, rise = 0 } = drawing
  const share = height / steps.length
  // Bound by the width for long lines and by the step's height for crowded pictures. For day-all
  // that is the smaller of 600 / 14, about 43, and 367 / 5, about 73.
  const size = Math.min(width / 14, share / 5)
  const parts = steps.map(({ title, body }, index) => {
    // The middle of this step's share, moved up by the rise. A cover of 360 with a rise of 90 gets
    // 180 - 90 = 90.
    const middle = share * (index + 0.5) - rise
    return `<rect x="${width * 0.05}" y="${share * index + share * 0.08}" width="${width * 0.9}" height="${share * 0.84}" rx="${size * 0.6}" fill="#FFFFFF" fill-opacity="0.94"/>
<text x="${width / 2}" y="${middle + (body ? -size * 0.2 : size * 0.4)}" font-size="${size * 1.15}" font-weight="700" text-anchor="middle" fill="#1A1714">${title}</text>
<text x="${width / 2}" y="${middle + size * 1.2}" font-size="${size * 0.58}" text-anchor="middle" fill="#4A443C">${body}</text>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="${FONTS}"><rect width="100%" height="100%" fill="${tone}"/>${parts.join('')}</svg>`
  const picture = drawn.get(name) ?? new Resvg(svg, { font: { loadSystemFonts: true } }).render().asPng()
  drawn.set(name, picture)
  return picture
}
