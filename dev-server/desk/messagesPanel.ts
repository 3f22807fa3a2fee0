/*
 * Each of three keys sends one request to the dev server, and none waits for the answer.
 */
import { byId, tell } from './controls'

const REMARKS = ['东门这边开始排队了。', '风口刚过，能见度还行。', '有人看到 12 号车吗？', '补给点的热水还有。']

/** What others do to the user's messages. */
export function messagesPanel(): void {
  let said = 0
  byId('tell-everybody').addEventListener('click', () => {
    void tell('POST', 'notices', { title: '集合地点改到营地西门', body: '东门积沙，请从西门进场，排队顺序不变。' })
  })
  byId('speak').addEventListener('click', () => {
    // After the fourth remark the first comes again, since 4 % 4 is 0.
    void tell('POST', 'chat', { text: REMARKS[said % REMARKS.length] })
    said += 1
  })
  byId('take-over').addEventListener('click', () => void tell('POST', 'chat/take-over'))
}
