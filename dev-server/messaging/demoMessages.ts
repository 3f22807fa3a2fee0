/*
 * Supplies the conversation that the chat groups start with, as a table of lines whose ages are
 * turned into times before `now`. ChatService says them one by one when it is constructed, so the
 * order in the table gives the sequence numbers, and each group's lines should run from oldest to
 * newest.
 */
import { MINUTE_MS } from '../events/catalogue'

/**
 * The sender of each line must be a member of its group, otherwise say throws and ChatService
 * can't be constructed.
 */
const YADAN = '@TGS#event-yadan'
const TENGGER = '@TGS#event-tengger'

/** What was said before the demo begins: in which group, by whom, how many minutes ago. */
const SAID: [groupId: string, from: string, minutes: number, text: string][] = [
  [TENGGER, 'event-tengger-crew-0', 30_240, '三天辛苦了，照片在整理，下周发给大家。'],
  [TENGGER, 'event-tengger-driver-3', 30_228, '月亮湖那晚的星空太美了，明年还来。'],
  [TENGGER, 'event-tengger-driver-6', 30_210, '感谢救援车两次把我从沙窝里拖出来 😂'],
  [YADAN, 'user-admin', 1520, '欢迎大家！赛段内没有信号，请在营地把路书全部下载好。'],
  [YADAN, 'event-yadan-driver-0', 1512, '收到，已经下载了。'],
  [YADAN, 'event-yadan-driver-4', 1509, '请问摩托组也在发车拱门集合吗？'],
  [YADAN, 'event-yadan-crew-3', 1507, '都在发车拱门。摩托组排在汽车组后面，间隔两分钟。'],
  [YADAN, 'event-yadan-driver-9', 95, '今天风有点大，能见度怎么样？'],
  [
    YADAN,
    'event-yadan-crew-1',
    92,
    '我刚从 SS1 终点回来，风口那段能见度三百米左右，注意降速。\n盐碱洼地在第 13 格，别停车。',
  ],
  [YADAN, 'event-yadan-driver-2', 88, '谢谢！胎压放到 1.2 够吗'],
  [YADAN, 'event-yadan-crew-1', 87, '够了，出沙区记得补气。'],
  [YADAN, 'event-yadan-driver-11', 24, '有人多带了一根拖车绳吗？'],
  [YADAN, 'event-yadan-driver-5', 22, '我有，在 3 号停车区，白色皮卡。'],
  [YADAN, 'event-yadan-crew-2', 12, '医疗点在营地入口右侧，发车前量一次血压，五分钟就好。'],
]

export const demoMessages = (now: number) =>
  SAID.map(([groupId, from, minutes, text]) => ({ groupId, from, text, time: now - minutes * MINUTE_MS }))
