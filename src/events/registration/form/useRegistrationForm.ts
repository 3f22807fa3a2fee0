import { useState } from 'react'
import { atMost } from '@/platform/patience'
import { mayBeOther } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import {
  type Answers,
  DEFAULT_RACE_FORM,
  fittingAnswers,
  type RaceForm,
  raceFormFor,
  raceFormProblem,
  toggleAnswer,
} from '../raceForm'
import type { Registration, RegistrationKind } from '../registration'
import {
  exploreRegistrationBody,
  fetchRaceForm,
  fetchRegistrationProfile,
  raceRegistrationBody,
  registerExplore,
  registerRace,
  saveRegistrationProfile,
} from '../registrationApi'
import { EMPTY_PROFILE, type RegistrationProfile } from '../registrationProfile'

const FIRST_CHOICES = {
  profile: {} as Partial<RegistrationProfile>,
  answers: {} as Answers,
  group: '',
  partySize: 1,
  idConsent: false,
  insuranceNote: '',
  saveProfile: true,
}

/** What the user has chosen and typed. Kept from one opening of the sheet to the next, for as long as the page is open. */
export type KeptChoices = typeof FIRST_CHOICES

interface FormOptions {
  user: SignedInUser
  kind: RegistrationKind
  targetId: string
  groups: readonly string[]
  typed: Partial<KeptChoices>
  keep: (choices: Partial<KeptChoices>) => void
}

const CHANGED_WAIVER = '主办方刚刚更新了《参与须知与免责声明》，请看过以后再提交。'
const CHANGED_FORM = '主办方刚刚改了报名表，请看过以后再提交。'
const CHANGED_PROFILE = '报名资料刚在别处改过，请看过以后再提交。'

/** So long the last look at the profile may take: one can register without it. */
const PROFILE_LOOK_MS = 5000

export type RegistrationForm = ReturnType<typeof useRegistrationForm>

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** What the user fills in. Their saved profile stands wherever they haven't typed anything, whenever it arrives. */
export function useRegistrationForm({ user, kind, targetId, groups, typed, keep }: FormOptions) {
  const kept = { ...FIRST_CHOICES, ...typed }
  const { userId, accessToken } = user
  const isRace = kind === 'race'
  const savedProfile = useLoaded('registration-profile', () => fetchRegistrationProfile(accessToken), '', {
    answer: 'own',
  })
  const raceForm = useLoaded(
    isRace ? `registration-form ${targetId}` : null,
    () => fetchRaceForm(targetId),
    '报名表加载失败，请稍后重试。',
    { answer: 'held' },
  )

  /** The form as the organiser has changed it while the user filled it in. */
  const [newForm, setNewForm] = useState<RaceForm | null>(null)
  /** The waiver that the user has ticked: a changed one takes an agreement of its own. */
  const [agreedWaiver, setAgreedWaiver] = useState<RaceForm['waiver'] | null>(null)

  const [profile, showProfile] = useTold(savedProfile.data)
  const valuesOver = (saved: RegistrationProfile | null) => ({ ...EMPTY_PROFILE, ...saved, ...kept.profile })
  const values = valuesOver(profile)
  const shownForm = newForm ?? raceForm.data
  const form = raceFormFor(shownForm ?? DEFAULT_RACE_FORM, groups)
  const waiverAgreed = isSame(agreedWaiver, form.waiver)
  const answers = fittingAnswers(form, kept.answers)
  const race = {
    idNoConsent: kept.idConsent,
    answers,
    insuranceNote: kept.insuranceNote,
    waiverAgreed: waiverAgreed || form.waiver.text === '',
    groupName: groups.includes(kept.group) ? kept.group : '',
  }

  function problem(): string | null {
    if (isRace) return raceFormProblem(form, { ...values, ...race, idConsent: kept.idConsent })
    if (!values.realName.trim()) return '请填姓名'
    return values.phone.trim() ? null : '请填手机号'
  }

  const bodyOf = (profile: RegistrationProfile, more?: { inviteCode?: string; saveProfile: boolean }) =>
    isRace
      ? raceRegistrationBody(form, { ...race, profile, ...more })
      : exploreRegistrationBody({ partySize: kept.partySize, profile, ...more })

  /** The registration, and what the organiser gets with it. Each has the agreement, which a new opening asks for anew. */
  const makingOf = (profile: RegistrationProfile) => ({
    what: `registration ${kind} ${targetId} ${userId}`,
    content: { ...bodyOf(profile), waiver_agreed: undefined },
  })

  /**
   * Asks for the form once more just before it is sent, and after a refusal: nobody may agree to what they haven't seen.
   * Gives what there is to look at now; null when nothing has changed.
   */
  async function lookForChanges(): Promise<string | null> {
    if (!isRace || !shownForm) return null
    const latest = await fetchRaceForm(targetId)
    if (isSame(latest, shownForm)) return null
    setNewForm(latest)
    if (isSame(latest.waiver, shownForm.waiver)) return CHANGED_FORM
    return latest.waiver.text === '' ? CHANGED_FORM : CHANGED_WAIVER
  }

  /** The profile may have been changed on another device. Without an answer, it is the one that the page shows. */
  async function latestProfile(): Promise<RegistrationProfile | null> {
    if (!profile) return null
    const latest = (await atMost(PROFILE_LOOK_MS, fetchRegistrationProfile(accessToken))) ?? profile
    showProfile(latest)
    return latest
  }

  async function send(inviteCode?: string): Promise<Registration | null> {
    const [changedForm, latest] = await Promise.all([lookForChanges(), latestProfile()])
    // What the form doesn't show is sent to nobody, but saved.
    const sent = valuesOver(latest)
    const changes = changedForm ?? (isSame(bodyOf(sent), bodyOf(values)) ? null : CHANGED_PROFILE)
    if (changes) throw new Error(changes)

    // A profile that hasn't loaded would be replaced by one with holes.
    const saves = kept.saveProfile && profile !== null
    // With a race's registration the server only saves what that holds: all where the organiser asks for every part.
    const isSavedAlong = isRace && saves && Object.values(form.fields).every((level) => level !== 'off')
    const register = isRace ? registerRace : registerExplore
    const body = bodyOf(sent, { inviteCode, saveProfile: isSavedAlong })
    const answer = await register(accessToken, targetId, body, makingOf(sent))
    if (saves && (!isSavedAlong || mayBeOther(answer))) {
      await saveRegistrationProfile(accessToken, sent).catch(() => {})
    }
    return answer
  }

  return {
    /** What has to load first. A profile may fail to; without the organiser's form there is nothing to agree to. */
    missing: !profile && !savedProfile.error ? savedProfile : isRace && !shownForm ? raceForm : null,
    /** All has loaded that is sent beside what was typed. */
    isWhole: profile !== null && (!isRace || shownForm !== null),
    /** What the organiser of a race asks for. */
    form,
    profile: profile ?? EMPTY_PROFILE,
    values,
    type: (field: keyof RegistrationProfile) => (text: string) => keep({ profile: { ...kept.profile, [field]: text } }),
    answers,
    answer: (id: string, answer: string) => keep({ answers: { ...answers, [id]: answer } }),
    toggleOption: (question: (typeof form.questions)[number], option: string) =>
      keep({ answers: { ...answers, [question.id]: toggleAnswer(question, answers[question.id], option) } }),
    waiverAgreed,
    toggleWaiver: () => setAgreedWaiver(waiverAgreed ? null : form.waiver),
    kept,
    keep,
    problem,
    lookForChanges,
    send,
    making: makingOf(values),
  }
}
