/*
 * Fills prepared sentences with the facts of a result, one text for each style. Writing uses up
 * one of the user's tries and moves on to the next batch, while `latest` shows the current batch
 * again at no cost. Both answer through the same private method, and the counts live in memory.
 */
import { Refusal } from '../wire/answers'

export interface CaptionFacts {
  event: string
  stage: string
  time: string
  rank: string
}

const DAILY_LIMIT = 5

const STYLES: [style: string, ...texts: ((facts: CaptionFacts) => string)[]][] = [
  [
    '热血',
    ({ stage, time }) => `油门踩到底，心跳比转速还高。${stage}，${time}，我来过，也赢过自己。`,
    ({ stage, rank }) => `风沙拦不住想去的方向。${stage}跑完，${rank}，明天继续！`,
  ],
  [
    '幽默',
    ({ time }) => `导航说“前方请直行”，前方是一座沙丘。用了 ${time}，车和我都还在。`,
    ({ rank }) => `减肥没成功，减速也没成功，所以拿了${rank}。`,
  ],
  [
    '文艺',
    ({ event }) => `把地图折起来，才看见真正的路。${event}，落日替我冲了线。`,
    ({ stage }) => `${stage}的风很大，把城市里的事都吹远了。`,
  ],
  ['简洁', ({ stage, time, rank }) => `${stage} · ${time} · ${rank}`, ({ event, rank }) => `${event}，${rank}。完赛。`],
  [
    '感谢',
    ({ event }) => `谢谢领航，谢谢救援，谢谢每一个在沙窝里搭过手的人。${event}，下次再见。`,
    ({ stage }) => `${stage}能跑完，一半靠车，一半靠朋友。谢谢大家！`,
  ],
]

/** Texts to post with a result: written anew on request, so many times a day. */
export class Captions {
  /**
   * Keyed by user and subject, whereas the tries below are counted per user over all subjects.
   */
  private batches = new Map<string, number>()
  private used = new Map<string, number>()

  private record(userId: string, what: string, facts: CaptionFacts) {
    const batch = this.batches.get(`${userId} ${what}`)
    return {
      captions:
        batch === undefined
          ? []
          : STYLES.map(([style, ...texts]) => ({ style, text: texts[batch % texts.length]?.(facts) ?? '' })),
      remaining_today: DAILY_LIMIT - (this.used.get(userId) ?? 0),
      daily_limit: DAILY_LIMIT,
      available: true,
    }
  }

  latest = (userId: string, what: string, facts: CaptionFacts) => this.record(userId, what, facts)

  write(userId: string, what: string, facts: CaptionFacts) {
    const used = this.used.get(userId) ?? 0
    // Refuses before either count moves, so the last batch stays readable.
    if (used >= DAILY_LIMIT) throw new Refusal(429, '今天的配文次数用完了，明天再来。')
    this.used.set(userId, used + 1)
    const key = `${userId} ${what}`
    // Starts at 0, so a missing entry means that nothing was written yet. With two texts per
    // style, the third request (batch 2) shows the first text again.
    this.batches.set(key, (this.batches.get(key) ?? -1) + 1)
    return this.record(userId, what, facts)
  }
}
