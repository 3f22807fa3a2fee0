/*
 * Holds the rules and first values of the story form, apart from its drawing. Scopes are handled
 * by a text key, because the option row knows only strings while a scope's stage id may be null.
 * `factTiles` turns a scope into what can be told, and `toldFacts` later joins these tiles with
 * the user's ticks into what is sent.
 */
import type { StoryRequest } from '../story/storyApi'
import type { StoryOptions, StoryScope } from '../story/storyRecords'

export const STYLE_HINTS: Record<string, string> = {
  纪实: '平实，按时间讲清楚',
  热血: '短句，有冲劲',
  文艺: '句子舒展，写心境',
  轻松: '口语，带点幽默',
  走心: '写这一程的意义',
}

export const EXAMPLE_WISHES = ['结尾感谢一起出发的伙伴', '最后一段路印象最深，重点写', '第一次和老爸一起出发，多写写他']

export type StoryFact = keyof StoryRequest['options']

export const FIRST_FACTS: StoryRequest['options'] = {
  includeResult: true,
  includeRank: true,
  includeNodes: true,
  includePenalty: false,
}

const DEFAULT_STYLE = '纪实'
export const DEFAULT_LENGTH = '中'

/**
 * Null and undefined both become 'full', so a subject without a stage matches the scope whose
 * stage id is null.
 */
export const scopeKey = (stageId: string | null | undefined): string => stageId ?? 'full'

/** The scope that was asked for, else the first that can be written. */
export function firstScope(scopes: StoryScope[], wanted: string): string {
  const open = scopes.filter(({ available }) => available)
  const found = open.some(({ stageId }) => scopeKey(stageId) === wanted)
  // If 's1' is wanted but only 's2' is available, the result is 's2'. If nothing is available,
  // 's1' is kept, so that the form can give the reason why it can't be written.
  return found || !open[0] ? wanted : scopeKey(open[0].stageId)
}

export const firstStyle = ({ styles }: StoryOptions): string =>
  styles.includes(DEFAULT_STYLE) ? DEFAULT_STYLE : (styles[0] ?? DEFAULT_STYLE)

interface FactTile {
  fact: StoryFact
  label: string
  /** Null when there is nothing to tell. */
  value: string | null
  empty: string
}

/** What the writer may be told about a scope. */
export function factTiles(scope: StoryScope, isExplore: boolean): FactTile[] {
  const { resultText: result, rankText: rank, penaltyText: penalty, nodeCount } = scope
  // A count of 0 becomes null just like a missing one, so the tile reads as empty; 12 becomes '12
  // 个'.
  const nodes = nodeCount ? `${nodeCount} 个` : null
  // An explore journey gets no penalty tile, so `toldFacts` reports `includePenalty` as false for
  // it whatever was ticked.
  if (isExplore) {
    return [
      { fact: 'includeResult', label: '得分', value: result, empty: '没有得分' },
      { fact: 'includeRank', label: '名次', value: rank, empty: '这条路线不排名次' },
      { fact: 'includeNodes', label: '打卡的点', value: nodes, empty: '没有打卡' },
    ]
  }
  return [
    { fact: 'includeResult', label: '成绩用时', value: result, empty: '没有成绩' },
    { fact: 'includeRank', label: '名次', value: rank, empty: '这一段没有' },
    { fact: 'includeNodes', label: '途经的点', value: nodes, empty: '没有记录' },
    { fact: 'includePenalty', label: '罚时', value: penalty, empty: '没有罚时' },
  ]
}

/** The facts that are ticked and known. */
export const toldFacts = (tiles: FactTile[], wanted: StoryRequest['options']): StoryRequest['options'] => {
  // The first facts want a rank, but in a scope whose rank is null `includeRank` is sent as false.
  // The server thus isn't asked to tell something that the user saw as unticked.
  const isTold = (fact: StoryFact) => wanted[fact] && tiles.some((tile) => tile.fact === fact && tile.value !== null)
  return {
    includeResult: isTold('includeResult'),
    includeRank: isTold('includeRank'),
    includeNodes: isTold('includeNodes'),
    includePenalty: isTold('includePenalty'),
  }
}

/**
 * Joins the time in base 36 with up to eight random characters; `slice` starts at 2 to skip the
 * leading '0.'. Each call gives a new id, so a caller that tries again has to keep the first one.
 */
export const newRequestId = (now: number): string => now.toString(36) + Math.random().toString(36).slice(2, 10)
