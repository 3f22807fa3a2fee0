// Writes the demo's stories: the same words for the same facts, in the style that was asked for.

export interface StoryFacts {
  event: string
  stage: string
  date: string
  driver: string
  /** Only what the user lets the writer know. */
  result: string | null
  rank: string | null
  nodes: string | null
  penalty: string | null
  km: string
  /** From 0 to 1, y downward. */
  lines: [number, number][][]
}

export interface WireBlock {
  id: string
  type: string
  [field: string]: unknown
}

export const STYLES = ['纪实', '热血', '文艺', '轻松', '走心']

export const LENGTHS = [
  { value: '短', target_chars: 300, hint: '300 字左右 · 适合朋友圈' },
  { value: '中', target_chars: 700, hint: '700 字左右 · 适合公众号' },
  { value: '长', target_chars: 1200, hint: '1200 字左右 · 适合留念' },
]

const OPENINGS: Record<string, (facts: StoryFacts) => string> = {
  纪实: ({ stage, date }) => `${date}，${stage}的发车区排起了队。`,
  热血: ({ stage }) => `五、四、三、二、一。${stage}，油门到底！`,
  文艺: ({ stage }) => `天还没亮透，${stage}的轮廓像一页没写完的信，摊在戈壁上。`,
  轻松: ({ stage }) => `早饭的油饼还没咽下去，${stage}就喊到了我们的车号。`,
  走心: ({ stage }) => `出发前，我在${stage}的起点坐了一会儿，想起第一次来这里的样子。`,
}

const ENDINGS: Record<string, string> = {
  纪实: '车停下来，路还在往前。',
  热血: '终点不是停下的地方，是下一次出发的起点。',
  文艺: '风把车辙抹平，把这一天留给我们。',
  轻松: '洗车的时候倒出半斤沙子，算是纪念品。',
  走心: '谢谢这条路，也谢谢一起走过它的人。',
}

/**
 * Each entry is a heading followed by its paragraphs in the order they are used. Shorter stories
 * cut from the end, so an early part or paragraph must not lean on a later one.
 */
const PARTS: [heading: string, ...paragraphs: ((facts: StoryFacts) => string)[]][] = [
  [
    '进入雅丹',
    ({ km }) =>
      `前面 ${km} 公里，路书上一共只有几行字，窗外却一刻没有重复。硬土路在岩体之间拐来拐去，领航报一个方向，我打一次方向，慢慢就有了节奏。`,
    () => '过了第一道岩脊，细沙从车轮下漫上来，方向变得很轻。我们降了一挡，稳住油门，听着发动机的声音一点点爬上坡顶。',
  ],
  [
    '最难的一段',
    () =>
      '软沙区比想象中长。前车的车辙已经压得很深，跟着走会托底，只能自己找硬面。领航下车走了五十米，回来指着右边说：走那里。',
    () => '在沙沟边遇到一台陷住的车，我们停下来搭了把手。二十分钟，两根拖车绳，换来一句“终点见”。',
  ],
  [
    '收车',
    ({ nodes }) =>
      `最后几公里反而最安静。${nodes ? `${nodes}都在身后了，` : ''}谁也没有说话，只看着终点的拱门从一个小点，慢慢变成一扇门。`,
    ({ event }) => `晚上回到营地，大家围着火堆讲各自的路。${event}的这一天，每个人都走出了不一样的形状。`,
  ],
]

/** How many of the parts, and how many paragraphs of each. */
const SIZES: Record<string, [parts: number, paragraphs: number]> = { 短: [1, 1], 中: [3, 1], 长: [3, 2] }

/**
 * Builds the whole story as one flat list of blocks and numbers it last. The style picks only the
 * opening and the ending; the parts between are the same for every style.
 */
export function writeStory(
  facts: StoryFacts,
  { style, length, requirements, photoIds }: Wishes,
): { title: string; blocks: WireBlock[] } {
  // An unknown length gets three parts of one paragraph, the same as 中.
  const [parts, paragraphs] = SIZES[length] ?? [3, 1]
  const title = `${facts.stage}，一路向前`
  // A null value drops its entry, while an empty string would stay. The distance is always listed,
  // since its template never yields null.
  const items = [
    { label: '成绩', value: facts.result },
    { label: '名次', value: facts.rank },
    { label: '罚时', value: facts.penalty },
    { label: '里程', value: `${facts.km} km` },
  ].filter(({ value }) => value !== null)
  // A copy, because nextPhoto empties the array it takes from and the caller's list must stay
  // whole.
  const photos = [...photoIds]
  // Gives a list of one block or none, so that it can be spread in place when the photos have run
  // out.
  const nextPhoto = () => {
    const photo = photos.shift()
    return photo ? [{ type: 'photo', photo_id: photo, caption: '' }] : []
  }
  // The entries are evaluated from top to bottom, so the photos left over are known only after
  // every nextPhoto call. With five photos and 中, one follows the opening, three follow the parts
  // and the fifth comes just before the quote.
  const blocks = [
    {
      type: 'cover',
      title,
      lead: `${facts.event}，${facts.driver}和这一程。`,
      meta: `${facts.date} · ${facts.event}`,
    },
    { type: 'stats', hidden: false, items },
    { type: 'route', hidden: false, lines: facts.lines },
    { type: 'paragraph', text: OPENINGS[style]?.(facts) ?? '' },
    ...nextPhoto(),
    ...PARTS.slice(0, parts).flatMap(([heading, ...texts]) => [
      { type: 'heading', text: heading },
      ...texts.slice(0, paragraphs).map((text) => ({ type: 'paragraph', text: text(facts) })),
      ...nextPhoto(),
    ]),
    ...(requirements ? [{ type: 'paragraph', text: `还有一句一定要写下来的话：${requirements}` }] : []),
    ...photos.map((photo) => ({ type: 'photo', photo_id: photo, caption: '' })),
    { type: 'quote', text: ENDINGS[style] ?? '' },
    {
      type: 'brand_end',
      line: 'Ranvik · 为探索而生',
      slogan: '让每一次出行，都成为故事。',
      ai_mark: '本文由 AI 协助撰写',
    },
  ]
  // Numbering waits until the optional blocks are settled, so the ids have no gaps. A 短 story
  // without photos or requirements runs from s1, the cover, to s8, the brand end.
  return { title, blocks: blocks.map((block, index) => ({ id: `s${index + 1}`, ...block })) }
}

interface Wishes {
  style: string
  length: string
  requirements: string | null
  photoIds: string[]
}
