// The tutorials of the demo content: one of each kind, and one for each place that offers one.

export interface Lesson {
  id: string
  /**
   * Decides which media the detail route adds: a video and an audio lesson get the address of the
   * one fixed file for their kind.
   */
  kind: 'video' | 'article' | 'images' | 'audio'
  /**
   * Also decides which lessons count as related: the others of the same group.
   */
  group: keyof typeof LESSON_GROUPS
  title: string
  summary: string
  /**
   * Compared as whole strings with the placement in the query. A lesson is listed in each place
   * named here.
   */
  placements: string[]
  /**
   * A key of LESSON_PICTURES, without the file ending. Without it the app gets a null cover.
   */
  cover?: string
  minutes?: number
  /**
   * Keys of LESSON_PICTURES in the order they are shown; width and height are looked up there.
   */
  images?: string[]
  /**
   * Markdown. A picture is written as IMAGE: and its key, which the detail route replaces with a
   * full address.
   */
  body?: string
}

/**
 * The order here is the order of the groups in the app's list.
 */
export const LESSON_GROUPS = { start: '先看这几个', day: '比赛那天', organise: '活动负责人' }

const BEFORE = `# 出发前，花两分钟

进了沙漠就没有信号。下面几件事在营地做完，路上就不用再操心。

1. **下载路书**：打开「行程」里的活动，等它显示「已下载」。
2. **充电**：手机电量 80% 以上，车上备一根线。
3. **定位权限**：选「仅在使用该应用时允许」，并允许使用精确位置（不同手机的叫法略有不同）。

![电量建议](IMAGE:before-check)

## 路上会怎样

- 没信号时照常记录，联网后自动补传
- 每过一个点，会响一声
- 走错了路，里程会和路书对不上

两格之间可能相隔 2.5 公里。没有新的格子时，按上一格的方向继续走，不要只跟车辙；里程对不上就停车确认。`

/**
 * Lessons keep this order within the list and within their group. Each id must be unique, as the
 * detail route takes the first match.
 */
export const LESSONS: Lesson[] = [
  {
    id: 'lesson-boxes',
    kind: 'video',
    group: 'start',
    title: '路书怎么看：一格一个路口',
    summary: '里程、路口图、提示，十几秒看明白。',
    placements: ['tutorial_list', 'new_user_banner'],
    cover: 'cover-boxes',
  },
  {
    id: 'lesson-before',
    kind: 'article',
    group: 'start',
    title: '出发前要做的三件事',
    summary: '路书、电量、定位权限，在营地就准备好。',
    placements: ['tutorial_list', 'new_user_banner', 'trips_empty'],
    cover: 'cover-before',
    minutes: 2,
    body: BEFORE,
  },
  {
    id: 'lesson-day',
    kind: 'images',
    group: 'day',
    title: '赛段当天：从排队到终点',
    summary: '四张图走一遍流程，最后一张可以存下来。',
    placements: ['tutorial_list', 'new_user_banner'],
    cover: 'cover-day',
    images: ['day-1', 'day-2', 'day-3', 'day-4', 'day-all'],
  },
  {
    id: 'lesson-sounds',
    kind: 'audio',
    group: 'day',
    title: '听懂四种提示音',
    summary: '依次是：过点、超速、倒计时、发车。每种响三遍。',
    placements: ['tutorial_list'],
    cover: 'cover-sounds',
  },
  {
    id: 'lesson-groups',
    kind: 'article',
    group: 'start',
    title: '活动群在哪里',
    summary: '报名通过后自动进群，不用找人拉。',
    placements: ['messages_empty'],
    minutes: 1,
    body: '# 不用找人拉群\n\n活动负责人建好群以后，报名通过的人会**自动进群**，在「消息」里就能看到。\n\n- 群里只显示昵称和头像\n- 活动结束后，群会变成只读',
  },
  {
    id: 'lesson-owner',
    kind: 'article',
    group: 'organise',
    title: '给你的活动建一个群',
    summary: '名单上的人会自动进来。',
    placements: ['messages_owner', 'tutorial_list'],
    minutes: 1,
    body: '# 一键建群\n\n1、在「消息」里点「创建活动群」。\n2、名单上的人自动进群，之后报名通过的人也会自动加入。\n\n**发车时间有变化时，请在后台改赛段时间**，App 会通知每一个人。',
  },
]
