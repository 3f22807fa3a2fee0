import { fieldsOf, wordsOrNull } from '@/frame/readers'
import { buildSettings } from '@/platform/buildSettings'

/** Who runs the service that this build belongs to, as the policy documents name them. */
export function readOperator(extra: unknown) {
  const settings = fieldsOf(fieldsOf(extra).operator)
  const setting = (name: string, placeholder: string) => wordsOrNull(settings[name])?.trim() ?? placeholder
  return {
    company: setting('company', '（运营者名称）'),
    address: setting('address', '（注册地址）'),
    /** The person in charge of personal information protection. */
    officer: setting('officer', '个人信息保护负责人'),
    phone: setting('phone', '400-000-0000'),
    email: setting('email', 'privacy@ranvik.example'),
    /** The official website's host name, without a scheme. */
    site: setting('site', 'www.ranvik.example'),
    /** Where the vendors of the two outside SDKs publish their rules on personal information. */
    chatSdkRules: setting('chatSdkRules', 'https://www.ranvik.example/app/sdk/chat'),
    pushSdkRules: setting('pushSdkRules', 'https://www.ranvik.example/app/sdk/push'),
  }
}

export const operator = readOperator(buildSettings.extra)
