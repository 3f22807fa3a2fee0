/*
 * Holds the list of collected information that the app shows to users. It is built by a function
 * that takes whether there is chat, so either variant can be had in a test, and COLLECTED_INFO is
 * the one for the running build.
 */
import { CHAT_ENABLED } from '@/server/buildFlags'

interface CollectedInfo {
  /**
   * Used as a key on the screen, so it must be unique. The registration test picks its entries by
   * 报名 in this text.
   */
  feature: string
  info: string
  purpose: string
  sensitive?: boolean
}

/** What the app collects, by feature. The privacy policy says the same at length. */
export const collectedInfo = (hasChat: boolean): CollectedInfo[] => [
  { feature: '注册登录', info: '手机号', purpose: '用于注册、登录和找回账号。' },
  {
    feature: '个人资料',
    info: '昵称、头像、签名、出行偏好',
    purpose: `${hasChat ? '在活动群和成绩里展示' : '在成绩里展示'}，并用来推荐活动。`,
  },
  {
    feature: '报名活动',
    info: '姓名、紧急联系人及电话、车型、车牌、领航员及其电话、车队、同行人数',
    purpose: '供组织方分组、安排发车和提供保障。',
  },
  {
    feature: '赛事报名',
    info: '身份证号',
    purpose: '用于购买该场活动的保险，活动结束 180 天后隐藏。',
    sensitive: true,
  },
  {
    feature: '赛段计时',
    info: '精确位置、行驶轨迹',
    purpose: '记录轨迹、判定过点、计算成绩。只在赛段进行中收集。',
  },
  {
    feature: '探索路线',
    info: '精确位置；按你出发前的选择，上传完整轨迹、只上传打卡点，或都不上传',
    purpose: '显示当前位置、提示打卡点、判定打卡和计算得分。只在旅程进行中收集。',
  },
  {
    feature: '活动通知',
    info: '通知记录、推送标识',
    purpose: '送达报名结果、发车时间、路书更新和组织方通知。',
  },
  {
    feature: '沿途拍照、旅程故事',
    info: '照片和文字；探索途中拍照时的位置',
    purpose: '记录旅程，把探索照片对应到最近的路线点；你投稿后，故事会在官网展示。',
  },
  ...(hasChat ? [{ feature: '活动群', info: '消息内容', purpose: '和同一场活动的参与者交流。' }] : []),
  { feature: '合作咨询', info: '你填写的称呼、手机号、单位和需求说明', purpose: '用于联系你和跟进合作。' },
  {
    feature: '问题反馈',
    info: '反馈内容、截图、联系方式；经你同意附带的 App 版本、系统版本和设备型号',
    purpose: '用于改进产品和回复你。',
  },
  {
    feature: '导入路线',
    info: '你上传的路线文件',
    purpose: '整理成可以审核的路线；文件里的文字会交给 AI 模型识别地点。',
  },
  {
    feature: '安全与排查',
    info: '设备型号、系统版本、App 版本、App 生成的安装标识、登录记录',
    purpose: '保障账号安全，排查故障。',
  },
]

/**
 * Without chat the 活动群 entry is missing, and 个人资料 mentions only the results as the place where a
 * profile is shown.
 */
export const COLLECTED_INFO = collectedInfo(CHAT_ENABLED)
