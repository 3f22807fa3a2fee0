/*
 * Builds the list of outside SDKs once, when the module is loaded, with the build flag for chat
 * deciding one wording. With chat on, the first entry says when its SDK starts; with chat off, it
 * says that nothing is started or collected.
 */
import { operator } from '@/consent/policies/operator'
import { CHAT_ENABLED } from '@/server/buildFlags'

interface ThirdPartySdk {
  name: string
  company: string
  purpose: string
  info: string
  /** What its vendor publishes about personal information. */
  policy: string
  policyLabel: string
}

/** The outside SDKs that receive personal information. */
const thirdPartySdks = (hasChat: boolean): ThirdPartySdk[] => [
  {
    name: '腾讯云即时通信 IM SDK',
    company: '腾讯云计算（北京）有限责任公司',
    purpose: hasChat
      ? '活动群消息收发；同意隐私政策并登录后、进入活动群时才初始化'
      : '活动群消息收发。当前版本暂未开放活动群，不初始化、不收集信息',
    info: '网络连接状态，以及你在活动群中发送的消息内容；具体以腾讯云公布的规则为准',
    policy: operator.chatSdkRules,
    policyLabel: '查看《即时通信 IM SDK 个人信息保护规则》',
  },
  {
    name: '阿里云移动推送 SDK（含华为、小米、OPPO、vivo、荣耀推送通道）',
    company: '阿里云计算有限公司',
    purpose: '推送活动通知；同意隐私政策、登录并允许通知后才初始化',
    info: '设备品牌与型号、操作系统版本、网络类型、推送设备标识',
    policy: operator.pushSdkRules,
    policyLabel: '查看《移动推送 SDK 个人信息保护规则》',
  },
]

/**
 * A changed flag needs a fresh load of this module, because the texts are already fixed here.
 */
export const THIRD_PARTY_SDKS = thirdPartySdks(CHAT_ENABLED)
