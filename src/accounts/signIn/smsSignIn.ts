/** The eleven digits of a mainland mobile number, however it was written; null when it isn't one. */
export function normalizeMainlandPhone(text: string): string | null {
  const written = text.replace(/[\s()-]/g, '')
  const number = written.replace(written.length === 13 ? /^(\+86|0086|86)/ : /^(\+86|0086)/, '')
  return /^1[0-9]{10}$/.test(number) ? number : null
}

export const isSmsCode = (text: string): boolean => /^[0-9]{6}$/.test(text.trim())
