import type { Words } from './words'

/** What the person at the desk can't see at a glance. */
export interface Situation {
  isServerGone: boolean
  isAppClosed: boolean
  /** A key was pressed whose work needs the app, and nobody has agreed to its policies yet. */
  isAppAwaited: boolean
  /** The app takes the car's fixes. */
  isHeard: boolean
  /** The last drive of a stage, as the server knows it. */
  run: 'none' | 'open' | 'arrived' | 'published'
  car: 'driving' | 'standing' | 'finished'
  /** In fast forward, with which no clock goes along. */
  isFast: boolean
  /** The place of an explore trip where the car waits for the check-in. */
  stop: string | null
}

interface Step {
  say: Words
  /** The key to press next; it is the orange one. */
  key?: 'begin-stage' | 'go' | 'publish'
  /** The drive comes to nothing until somebody does something. */
  isUrgent?: boolean
}

/** What the desk says beside its title. */
export function nextStep({
  isServerGone,
  isAppClosed,
  isAppAwaited,
  isHeard,
  run,
  car,
  isFast,
  stop,
}: Situation): Step {
  if (isServerGone) {
    return {
      say: ['服务器没有应答：在终端里再运行 npm start。', 'The server is gone: run npm start again.'],
      isUrgent: true,
    }
  }
  if (isAppClosed) {
    return {
      say: [
        '应用关掉了。点手机上的图标再打开：没开完的赛段会接着跑。',
        'The app is closed. Press its icon on the phone: a stage that was under way goes on.',
      ],
      isUrgent: true,
    }
  }
  if (isAppAwaited) return { say: ['先在手机上点“同意”。', 'First press 同意 (I agree) on the phone.'], isUrgent: true }
  if (stop) {
    return {
      say: [
        `到“${stop}”了：在手机上打卡，车就接着开；按“继续”就开过去。`,
        `At ${stop}: check in on the phone (打卡), and the car drives on. “Drive on” passes it by.`,
      ],
      key: 'go',
    }
  }
  if (run === 'open' && car === 'finished') {
    return {
      say: isHeard
        ? [
            '到终点了：在手机上点“结束赛段”。路没有开全，就没有这个键。',
            'At the finish: press 结束赛段 (end the stage) on the phone, which has it for who drove the whole way.',
          ]
        : [
            '这段驾驶正在传到服务器。断着网就先恢复“正常”。',
            'The drive is on its way to the server. If that is out of reach, press “Calm”.',
          ],
    }
  }
  if (run === 'open' && isHeard) {
    if (car === 'standing')
      return { say: ['车停着：赛段开始后就出发。', 'The car stands: drive once the stage has begun.'], key: 'go' }
    return {
      say: [
        '赛段正在跑。试试断网、强行关闭：这段驾驶不会丢。',
        'The stage is under way. Cut the network, kill the app: nothing of the drive is lost.',
      ],
    }
  }
  if (run === 'arrived') {
    return {
      say: [
        '服务器收到了这段驾驶。公布成绩，看看第几名。',
        'The drive has arrived. Publish the results and see its rank.',
      ],
      key: 'publish',
    }
  }
  if (isHeard) {
    const key = car === 'driving' ? undefined : 'go'
    return { say: ['应用正在接收这辆车的定位。', 'The app follows the car by GPS.'], key }
  }
  if (run === 'published') {
    const isOut: Words = ['成绩公布了：在手机的“行程”里看。', 'The results are out: see 行程 (trips) on the phone.']
    const why: Words = ['快放开的，用时也短了这么多。', 'Fast forward has made the time as much shorter.']
    return { say: isFast ? [`${isOut[0]}${why[0]}`, `${isOut[1]} ${why[1]}`] : isOut, key: 'begin-stage' }
  }
  return {
    say: [
      '应用还没有记录：按“开始演示赛段”，手机上问到的都点“同意”和“好的”。',
      'The app records nothing: press “Drive the demo stage”, and agree on the phone (同意, 好的).',
    ],
    key: 'begin-stage',
    isUrgent: true,
  }
}
