import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { keepsInMemory } from '@/platform/withoutReload'
import { useAuthStore } from '@/session/authStore'
import { signedInUserId } from '@/session/signedInUser'
import { type HeldForm, heldForm, type Telling } from './heldForm'

const forms = new Map<string, HeldForm<object>>()

/** The form of that name, whichever page shows it. */
export function formAt<Typed extends object>(place: string, outlivesPage = false): HeldForm<Typed> {
  const form = forms.get(place) ?? heldForm(outlivesPage)
  forms.set(place, form)
  return form as HeldForm<Typed>
}

const isSomething = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))
keepsInMemory('填了还没提交的内容', () =>
  [...forms.values()]
    .map((form) => form.getState())
    .some(({ typed, busy }) => !busy && Object.values(typed).some(isSomething)),
)

let owner = signedInUserId()
useAuthStore.subscribe(() => {
  const userId = signedInUserId()
  if (userId === owner) return
  // What was written signed out belongs to whoever signs in next.
  if (owner !== null) for (const form of forms.values()) form.drop()
  owner = userId
})

/** What the user types or picks in a form, and the way to send it. Without a place it is this component's alone. */
export function useForm<Typed extends object>(
  place: string | HeldForm<Typed> | null,
  fallback = '',
  options: Partial<Telling> = {},
) {
  const telling = { fallback, isSeen: true, title: place === null ? undefined : '没有提交成功', ...options }
  const [own] = useState(() => heldForm<Typed>())
  const form = typeof place === 'string' ? formAt<Typed>(place) : (place ?? own)
  const state = useStore(form)
  useEffect(() => form.show(), [form])
  const latest = useRef(telling)
  useEffect(() => {
    latest.current = telling
  })
  return {
    ...form,
    ...state,
    run: <T>(task: () => Promise<T>, done: (given: T) => unknown = () => {}) =>
      form.run(task, done, () => latest.current),
  }
}
