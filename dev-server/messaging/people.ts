/*
 * Puts together the people of an event's group: the owner, the crew, the accounts that take part,
 * and further drivers to fill it up. The list is made anew at each call, so `Groups` can change
 * the `joined` marks and add people without touching another group.
 */
import { DEMO_ACCOUNTS } from '../accounts/accounts'

export interface Person {
  userId: string
  nickname: string
  role: 'owner' | 'staff' | 'member'
  roleLabel: string
  serviceRole: string | null
  /** Not before they have opened the app's messages. */
  joined: boolean
}

/**
 * The position decides who has joined: every eighth driver hasn't, here the indexes 7, 15 and 23.
 * The last is also the end of a newly made list, the one person that "sync" leaves out.
 */
const NICKNAMES = [
  '沙海一粟',
  '阿坤',
  '老张的皮卡',
  '小满',
  '戈壁滩的风',
  '木木',
  '大漠孤烟',
  '一路向西',
  '秦岭南坡',
  '胡杨',
  '四驱小周',
  '追风的老马',
  '星河',
  '半坡',
  '阿依努尔',
  '北纬四十度',
  '陈师傅',
  '橘子汽水',
  '石头',
  '远山',
  '雪线之上',
  '驼铃',
  '丁一',
  '沈小鹿',
]

const CREW: [nickname: string, label: string, serviceRole: string | null][] = [
  ['周正 · 赛事总监', '活动副负责人', null],
  ['高原 · 救援 1 号车', '救援', 'rescue'],
  ['何医生', '医疗', 'medical'],
  ['裁判组老秦', '裁判', 'referee'],
  ['收队车大鹏', '清障', 'sweep'],
  ['摄影师阿澈', '媒体', 'media'],
]

/** The accounts that can sign in, with the crew and other drivers around them. */
export function peopleOf(eventId: string, { owner, members }: { owner: string; members: string[] }): Person[] {
  // An account outside the demo ones goes by its id.
  const nameOf = (userId: string) => DEMO_ACCOUNTS.find(({ id }) => id === userId)?.displayName ?? userId
  return [
    {
      userId: owner,
      nickname: nameOf(owner),
      role: 'owner',
      roleLabel: '活动负责人',
      serviceRole: null,
      joined: false,
    },
    ...CREW.map(([nickname, roleLabel, serviceRole], i): Person => {
      // The event's id is part of the person's id, so the same crew member differs between two
      // groups.
      return { userId: `${eventId}-crew-${i}`, nickname, role: 'staff', roleLabel, serviceRole, joined: true }
    }),
    ...members.map((userId): Person => driver(userId, nameOf(userId), false)),
    ...NICKNAMES.map((nickname, i) => driver(`${eventId}-driver-${i}`, nickname, i % 8 !== 7)),
  ]
}

/**
 * May stand below `peopleOf`, because it is read only when that runs, after the module has loaded.
 */
const driver = (userId: string, nickname: string, joined: boolean): Person => ({
  userId,
  nickname,
  role: 'member',
  roleLabel: '参与者',
  serviceRole: null,
  joined,
})
