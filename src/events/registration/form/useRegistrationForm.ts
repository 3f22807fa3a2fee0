import { useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { type Answers, DEFAULT_RACE_FORM, raceFormFor, raceFormProblem, toggleAnswer } from '../raceForm'
import {
  fetchRaceForm,
  fetchRegistrationProfile,
  raceRegistrationBody,
  registerExplore,
  registerRace,
  saveRegistrationProfile,
} from '../registrationApi'
import type { RegistrationKind } from '../registrationBar'
import { EMPTY_PROFILE, type RegistrationProfile } from '../registrationProfile'

/** What stays chosen from one opening of the sheet to the next, as long as its page is there. */
export interface KeptChoices {
  group: string
  partySize: number
  idConsent: boolean
  insuranceNote: string
  saveProfile: boolean
}

export const FIRST_CHOICES: KeptChoices = {
  group: '',
  partySize: 1,
  idConsent: false,
  insuranceNote: '',
  saveProfile: true,
}

interface FormOptions {
  user: SignedInUser
  kind: RegistrationKind
  targetId: string
  groups: readonly string[]
  kept: KeptChoices
  keep: (choices: Partial<KeptChoices>) => void
}

export type RegistrationForm = ReturnType<typeof useRegistrationForm>

/** What the user fills in. Their saved profile stands wherever they haven't typed anything, whenever it arrives. */
export function useRegistrationForm({ user, kind, targetId, groups, kept, keep }: FormOptions) {
  const { userId, accessToken } = user
  const isRace = kind === 'race'
  const savedProfile = useLoaded(`registration-profile ${userId}`, () => fetchRegistrationProfile(accessToken), '', {
    isKept: true,
  })
  const raceForm = useLoaded(
    isRace ? `registration-form ${targetId} ${userId}` : null,
    () => fetchRaceForm(targetId),
    '报名表加载失败，请稍后重试。',
    { isKept: true },
  )

  const [typed, setTyped] = useState<Partial<RegistrationProfile>>({})
  const [answers, setAnswers] = useState<Answers>({})
  const [waiverAgreed, setWaiverAgreed] = useState(false)

  const profile = savedProfile.data
  const values = { ...EMPTY_PROFILE, ...profile, ...typed }
  const form = raceFormFor(raceForm.data ?? DEFAULT_RACE_FORM, groups)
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

  async function send(inviteCode?: string) {
    // A profile that never came would be replaced by one with holes.
    const saves = kept.saveProfile && profile !== null
    if (!isRace) {
      const answer = await registerExplore(accessToken, targetId, {
        inviteCode,
        profile: values,
        partySize: kept.partySize,
      })
      if (saves) await saveRegistrationProfile(accessToken, values).catch(() => {})
      return answer
    }
    // The server stores what the registration holds, and that lacks the parts that the organiser doesn't ask for.
    const isWhole = Object.values(form.fields).every((level) => level !== 'off')
    const body = raceRegistrationBody(form, { ...race, inviteCode, profile: values, saveProfile: saves && isWhole })
    const answer = await registerRace(accessToken, targetId, body)
    if (saves && !isWhole) await saveRegistrationProfile(accessToken, values).catch(() => {})
    return answer
  }

  return {
    /** While nothing is known yet. */
    isLoading: (savedProfile.isLoading && !savedProfile.error && !profile) || (raceForm.isLoading && !raceForm.data),
    /** Without the organiser's form there is nothing to agree to. */
    missingForm: isRace && !raceForm.data ? raceForm : null,
    form,
    profile: profile ?? EMPTY_PROFILE,
    values,
    type: (field: keyof RegistrationProfile) => (text: string) => setTyped((before) => ({ ...before, [field]: text })),
    answers,
    answer: (id: string, answer: string) => setAnswers((before) => ({ ...before, [id]: answer })),
    toggleOption: (question: (typeof form.questions)[number], option: string) =>
      setAnswers((before) => ({ ...before, [question.id]: toggleAnswer(question, before[question.id], option) })),
    waiverAgreed,
    toggleWaiver: () => setWaiverAgreed(!waiverAgreed),
    kept,
    keep,
    problem,
    send,
  }
}
