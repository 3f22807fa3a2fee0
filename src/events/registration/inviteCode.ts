/** Letters and digits that nobody confuses: no I, O, 0 and 1. */
const OTHERS = /[^A-HJ-NP-Z2-9]/g

const INVITE_CODE_LENGTH = 6
/** What the field takes before it is cleaned: a pasted code may come with blanks. */
export const INVITE_INPUT_LENGTH = 8
export const INVITE_EXAMPLE = 'K7QM2X'

export const cleanInviteInput = (text: string): string =>
  text.toUpperCase().replace(OTHERS, '').slice(0, INVITE_CODE_LENGTH)

export const isInviteCode = (text: string): boolean => text.length === INVITE_CODE_LENGTH
