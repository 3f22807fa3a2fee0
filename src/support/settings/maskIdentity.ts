/** A phone number or an e-mail address, recognisable to its owner and to nobody who looks over their shoulder. */
export function maskIdentity(identity: string | null | undefined): string {
  if (!identity) return '—'
  const digits = identity.replace(/[\s+-]/g, '')
  // The country code may stand before the number.
  if (/^\d{11,15}$/.test(digits)) {
    const number = digits.slice(-11)
    return `${number.slice(0, 3)}****${number.slice(-4)}`
  }
  const [name = '', domain] = identity.split('@')
  return domain ? `${name.slice(0, 2)}***@${domain}` : identity
}
