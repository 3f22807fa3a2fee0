import { fieldsOf, listOf, oneOf, plainText, recordsOf } from '@/server/readers'
import { type FormPart, type ProfileField, RACE_FIELDS } from './registrationFields'

/** @public */
export type Level = 'required' | 'optional' | 'off'

/** By question: the text or the one option, or the options of a "multi" question in the order of choosing. */
export type Answers = Record<string, string | string[]>

const LEVELS = ['required', 'optional', 'off'] as const

const USUAL_FIELDS: Record<FormPart, Level> = {
  id_no: 'required',
  emergency: 'required',
  vehicle: 'optional',
  navigator: 'optional',
  team: 'optional',
  group_request: 'optional',
}

export function parseRaceForm(value: unknown) {
  const form = fieldsOf(value)
  const levels = fieldsOf(form.fields)
  const waiver = fieldsOf(form.waiver)
  const parts = Object.entries(USUAL_FIELDS) as [FormPart, Level][]
  return {
    fields: Object.fromEntries(parts.map(([part, level]) => [part, oneOf(levels[part], LEVELS, level)])) as Record<
      FormPart,
      Level
    >,
    /** "organizer" insures all entrants; with "self" each names an insurer and a policy. */
    insurance: oneOf(form.insurance, ['self', 'none', 'organizer'], 'organizer' as const),
    questions: recordsOf(form.questions).flatMap(({ id, title, kind: sentKind, options: sentOptions, required }) => {
      if (typeof id !== 'string' || typeof title !== 'string') return []
      const kind = oneOf(sentKind, ['single', 'multi', 'text'], 'single' as const)
      return [{ id, title, kind, options: listOf(sentOptions).map(String), required: Boolean(required) }]
    }),
    /** Without a text there is nothing to agree to. */
    waiver: {
      text: plainText(waiver.text),
      version: typeof waiver.version === 'string' ? waiver.version : 'default',
    },
    organizerName: typeof form.organizer_name === 'string' ? form.organizer_name : null,
  }
}

/** What the organiser of a race wants to know from its entrants. */
export type RaceForm = ReturnType<typeof parseRaceForm>
export type RaceFormQuestion = RaceForm['questions'][number]

export const DEFAULT_RACE_FORM = parseRaceForm(null)

/** Nobody can name a group of an event that has none. */
export const raceFormFor = (form: RaceForm, groups: readonly string[]): RaceForm =>
  groups.length > 0 ? form : { ...form, fields: { ...form.fields, group_request: 'off' } }

export interface RaceFormValues extends Partial<Record<ProfileField, string>> {
  /** The user agreed to what the ID number is for. */
  idConsent: boolean
  groupName: string
  answers: Answers
  insuranceNote: string
  waiverAgreed: boolean
}

/** The first thing that keeps a registration from being sent, in words for the user. */
export function raceFormProblem({ fields, questions, insurance }: RaceForm, values: RaceFormValues): string | null {
  const isShort = (text = '', length = 1) => text.trim().length < length

  if (isShort(values.realName)) return '请填姓名'
  for (const { name, part, missing, minLength } of RACE_FIELDS) {
    if (missing && fields[part] === 'required' && isShort(values[name], minLength)) return missing
    const needsConsent = name === 'idNo' && fields[part] !== 'off' && !isShort(values[name])
    if (needsConsent && !values.idConsent) return '请先同意身份证号的用途'
  }
  if (fields.group_request === 'required' && isShort(values.groupName)) return '请选想报的组别'
  const unanswered = questions.find(({ id, required }) => required && isUnanswered(values.answers[id]))
  if (unanswered) return `请回答「${unanswered.title}」`
  if (insurance === 'self' && isShort(values.insuranceNote)) return '请填你的保险公司和保单号'
  return values.waiverAgreed ? null : '请先阅读并同意参与须知与免责声明'
}

const isUnanswered = (answer: string | string[] = ''): boolean =>
  Array.isArray(answer) ? answer.length === 0 : answer.trim() === ''

/** The answers to what is asked now: an organiser may have taken a question or an option away. */
export function fittingAnswers({ questions }: Pick<RaceForm, 'questions'>, answers: Answers): Answers {
  const isOffered = (options: string[]) => (answer: string) => options.includes(answer)
  return Object.fromEntries(
    questions.flatMap(({ id, kind, options }) => {
      const answer = answers[id]
      if (answer === undefined) return []
      if (kind === 'text') return Array.isArray(answer) ? [] : [[id, answer]]
      const chosen = [answer].flat().filter(isOffered(options))
      return [[id, kind === 'multi' ? chosen : (chosen[0] ?? '')]]
    }),
  )
}

/** What becomes of an answer when one of the question's options is pressed. */
export function toggleAnswer(
  { kind }: Pick<RaceFormQuestion, 'kind'>,
  current: string | string[] | undefined,
  option: string,
): string | string[] {
  if (kind !== 'multi') return current === option ? '' : option
  const chosen = Array.isArray(current) ? current : []
  return chosen.includes(option) ? chosen.filter((one) => one !== option) : [...chosen, option]
}
