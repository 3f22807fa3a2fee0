/*
 * Checks the rules of a contribution's draft without an editor or a server: what each step
 * demands, what is sent and read back, how a line is thinned and drawn, and how a review is
 * worded. Most cases spread one complete draft and spoil a single field, so a failure points at
 * one rule. The drafts and lines are plain values that no test alters, which lets them be shared.
 */
import { expect, test } from 'vitest'
import { firstInvalidStep, stepError, validateAuthorName } from './draftChecks'
import { changedSubmissions, marksOf, statusView } from './reviewState'
import { draftHasContent, emptyDraft, nearestDuration, type RouteDraft } from './routeDraft'
import { decimate, formatKm, type LinePoint, lineLength, shapePath } from './routeLine'
import { draftFromDetail, parseBrief, parseDetail, toPayload } from './routeSubmission'

/**
 * A tenth of a degree of longitude at 40° north is about 8.5 km, in keeping with the 8518 m in the
 * draft below.
 */
const line: LinePoint[] = [
  [93, 40],
  [93.1, 40],
]
/**
 * Passes every step as it stands. The blank highlight and the spaces around the other are there on
 * purpose: the payload must carry just the trimmed one.
 */
const whole: RouteDraft = {
  ...emptyDraft(),
  source: 'journey',
  line,
  distanceM: 8518,
  intendedUse: 'explore',
  name: '城墙一圈',
  transport: 'cycling',
  tagline: '一圈看完',
  highlights: [' ', ' 逆光拍城墙 '],
  authorName: '山路老张',
  agreed: true,
}
const file = { key: 'f1', name: 'a.gpx', size: 9 }
const photo = { key: 'k', thumbKey: 't', width: 4, height: 3, localUri: 'file:///a.jpg' }

// Both ends of the range are allowed, 500 m and 500 km, and an unknown length is no obstacle. A
// file needs no line yet. Names are counted without outer spaces and by character: twenty emoji
// pass although each takes two UTF-16 units.
test.each([
  [0, emptyDraft(), '先选一种方式把线画出来。'],
  [0, { ...whole, source: 'file' }, '先选一个文件上传。'],
  [0, { ...whole, source: 'file', sourceFile: file, line: [] }, null],
  [0, { ...whole, source: 'places' }, '至少要有起点和终点。'],
  [0, { ...whole, line: [] }, '还没有线。'],
  [0, { ...whole, distanceM: 499.9 }, '线太短了，至少 0.5 公里。'],
  [0, { ...whole, distanceM: 500 }, null],
  [0, { ...whole, distanceM: 500_000 }, null],
  [0, { ...whole, distanceM: 500_000.1 }, '线太长了，500 公里以内。'],
  [0, { ...whole, distanceM: null }, null],
  [1, { ...whole, name: ` ${'字'.repeat(20)} ` }, null],
  [1, { ...whole, name: '🏜'.repeat(20) }, null],
  [1, { ...whole, name: '字'.repeat(21) }, '名称最多 20 个字。'],
  [2, { ...whole, highlights: [' '] }, '至少写一条亮点。'],
  [3, { ...whole, photos: [photo] }, '勾选「这些照片是我拍的」。'],
  [3, { ...whole, photos: Array(10).fill(photo), photosOwned: true }, '最多 9 张照片，请删掉几张。'],
  [4, { ...whole, agreed: false }, '请先勾选《路线贡献说明》。'],
] as [number, RouteDraft, string | null][])('step %i %#', (step, draft, message) => {
  expect(stepError(draft, step)).toBe(message)
})

test('the first step that lacks something is named', () => {
  expect(firstInvalidStep(whole)).toBeNull()
  // Steps 3 and 4 both lack something here; the lower one has to win.
  expect(firstInvalidStep({ ...whole, photos: [photo], agreed: false })?.step).toBe(3)
})

// A default nickname is known by the digits after its prefix, so letters there pass. Seven digits
// in a row count as contact details, six don't.
test.each([
  [' 山路  老张 ', null],
  ['张', '署名至少 2 个字。'],
  ['用户12345', '请换一个署名，不能用系统给的默认昵称。'],
  ['Ranvik用户老张', '请换一个署名，不能用系统给的默认昵称。'],
  ['用户abc', null],
  ['老张1380000', '署名里不要放手机号等联系方式。'],
  ['老张138000', null],
])('the author name "%s"', (name, message) => {
  expect(validateAuthorName(name)).toBe(message)
})

// A region and an author's name don't count, nor does the single empty highlight that a new draft
// starts with.
test('a draft counts as soon as something would be lost with it', () => {
  expect([null, emptyDraft(), { ...emptyDraft(), region: '西安', authorName: '老张' }].some(draftHasContent)).toBe(
    false,
  )
  const begun: Partial<RouteDraft>[] = [
    { description: '怎么走' },
    { notice: '封路' },
    { sourceFile: file },
    { name: '城墙' },
  ]
  expect(begun.every((fields) => draftHasContent({ ...emptyDraft(), ...fields }))).toBe(true)
})

test('a submission carries what its source needs, and comes back as a draft', () => {
  expect(toPayload(whole)).toMatchObject({ line, places: [], source_file: null, highlights: ['逆光拍城墙'] })
  const sent = toPayload({ ...whole, source: 'file', sourceFile: file, photos: [photo] })
  // The draft still holds a line from before, but a file's line isn't sent along.
  expect(sent).toMatchObject({ line: [], source_file: file })
  expect(sent.photos).toEqual([{ key: 'k', thumb_key: 't', width: 4, height: 3 }])
  // With a distance of 0 from the server, the length has to be measured from the line. Consent
  // isn't carried over: it was given in the draft and is false afterwards.
  const back = draftFromDetail(parseDetail({ ...toPayload(whole), id: 'c1', distance_m: 0 }))
  expect(back).toMatchObject({ submissionId: 'c1', line, name: '城墙一圈', agreed: false, sourceLabel: '上次提交的线' })
  expect(back.distanceM).toBeCloseTo(lineLength(line))
})

test('lines are thinned, measured and drawn', () => {
  const long = Array.from({ length: 5001 }, (_, i): LinePoint => [i / 1e4, 0])
  const thin = decimate(long)
  expect([thin.length, thin[0], thin.at(-1)]).toEqual([5000, long[0], long.at(-1)])
  // A line that is short enough comes back as the same array, not as a copy.
  expect(decimate(thin)).toBe(thin)
  expect([null, 0, 9999, 10_000, 12_500].map(formatKm)).toEqual(['', '0.0 公里', '10.0 公里', '10 公里', '13 公里'])
  expect(shapePath([[1, 1]], 100, 50)).toBe('')
  // Two equal points have no extent to scale by; they must land in the middle instead of giving
  // NaN.
  expect(
    shapePath(
      [
        [1, 1],
        [1, 1],
      ],
      100,
      50,
    ),
  ).toBe('M50.0 25.0 L50.0 25.0')
  // North is up: latitude 0 is drawn at 56 - 6 = 50 and latitude 1 at the padding, 6. Without any
  // width the line stands in the middle, at 32.
  expect(
    shapePath(
      [
        [0, 0],
        [0, 1],
      ],
      64,
      56,
      6,
    ),
  ).toBe('M32.0 50.0 L32.0 6.0')
  // 90 is 30 away from both 60 and 120, and the earlier choice stays. 0 counts as not given.
  expect([null, 0, 90, 100, 300, 9999].map(nearestDuration)).toEqual([null, null, 60, 120, 240, 4320])
})

const reviewed = (fields: object) => parseBrief({ id: 'c', ...fields })

// Without an event's name the quotation marks go too, and a rejection without any reason has null
// as its hint, not an empty text.
test.each([
  [{}, '待审核', '一般 3 个工作日内审核。'],
  [{ status: 'needs_info', review_note: '补照片' }, '需补充', '审核留言：补照片'],
  [{ status: 'adopted', route_id: 'r', route_published: true }, '已上线', '已经在 App 里上线，点开看看。探索值 +300'],
  [{ status: 'adopted', intended_use: 'race' }, '已采纳', '已收进赛事的备选线路。探索值 +300'],
  [{ status: 'rejected', reject_reason_label: '重复', review_note: '已有' }, '未采纳', '重复：已有'],
  [{ status: 'rejected' }, '未采纳', null],
])('what became of a contribution %#', (fields, label, hint) => {
  expect(statusView(reviewed(fields))).toMatchObject({ label, hint })
})

test('news are reviews that the user has not seen, and a route that went live since', () => {
  const adopted = reviewed({ status: 'adopted' })
  const live = reviewed({ status: 'adopted', route_id: 'r', route_published: true })
  expect(changedSubmissions([adopted, reviewed({ id: 'p' })], {})).toEqual(['c'])
  expect(changedSubmissions([adopted], marksOf([adopted]))).toEqual([])
  // The status is "adopted" both times; the mark differs by its "+live".
  expect(changedSubmissions([live], marksOf([adopted]))).toEqual(['c'])
})
