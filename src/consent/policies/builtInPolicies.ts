import type { PolicyDocument, PolicyKind } from './policyDocument'

/** The documents are long and seldom read, so they are loaded when one is opened. */
export async function policyDocument(kind: PolicyKind): Promise<PolicyDocument> {
  if (kind === 'terms') return (await import('./userAgreement')).userAgreement
  return (await import('./privacyPolicy')).privacyPolicy
}
