import { buildSettings } from '@/platform/buildSettings'
import { fieldsOf, wordsOrNull } from '@/server/readers'

/** The company that runs the service of this build, as the policy documents name it. */
export function readOperator(extra: unknown) {
  const settings = fieldsOf(fieldsOf(extra).operator)
  const setting = (name: string, placeholder: string) => wordsOrNull(settings[name])?.trim() ?? placeholder
  return {
    company: setting('company', '本服务的运营公司'),
    address: setting('address', '见官网公示'),
    /** The person in charge of personal information protection. */
    officer: setting('officer', '由客服转接'),
    phone: setting('phone', '400-000-0000'),
    email: setting('email', 'privacy@ranvik.example'),
    /** The official website's host name, without a scheme. */
    site: setting('site', 'www.ranvik.example'),
    /** The app's official filing number; empty while it has none. */
    filingNo: setting('filingNo', ''),
    /** Where the vendors of the two outside SDKs publish their rules on personal information. */
    chatSdkRules: setting('chatSdkRules', 'https://www.ranvik.example/app/sdk/chat'),
    pushSdkRules: setting('pushSdkRules', 'https://www.ranvik.example/app/sdk/push'),
  }
}

export const operator = readOperator(buildSettings.extra)

export const { company: OPERATOR, email: CONTACT_EMAIL, site: OFFICIAL_SITE, filingNo: APP_FILING_NO } = operator
