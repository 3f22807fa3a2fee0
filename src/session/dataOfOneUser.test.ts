/*
 * Plays overlapping requests of one or two users against `dataOfOneUser`. Calling `reading` or
 * `writing` begins a request and calling the function it returns delivers the answer, so the order
 * of the lines is the order of events.
 */
import { expect, test } from 'vitest'
import { create } from '@/platform/store'
import { useAuthStore } from './authStore'
import { dataOfOneUser } from './dataOfOneUser'

const nothing = { name: '', level: 0 }

test('an answer never takes the place of a newer one, nor of a change, nor of another user', () => {
  const useStore = create(() => ({ ...nothing, userId: null as string | null }))
  const { reading, writing } = dataOfOneUser<typeof nothing>(useStore.setState, useStore.getState, nothing)
  const early = reading('lin')
  const later = reading('lin')
  later({ name: '老林', level: 2 })
  early({ name: '林', level: 1 })
  expect(useStore.getState()).toMatchObject({ name: '老林', level: 2 })

  const before = reading('lin')
  writing('lin')({ name: '林远' })
  // This reading began as turn 3 and the write was answered as turn 4, so `name` stays; `level`
  // was last shown by turn 2 and is replaced.
  before({ name: '老林', level: 3 })
  expect(useStore.getState()).toMatchObject({ name: '林远', level: 3 })

  const left = reading('lin')
  reading('su')
  left({ name: '林远' })
  expect(useStore.getState()).toEqual({ ...nothing, userId: 'su' })
})

test('who has signed out takes nothing away from the next user', () => {
  useAuthStore.setState({ session: { user: { id: 'su' } } as never })
  const useStore = create(() => ({ ...nothing, userId: null as string | null }))
  const { reading, writing } = dataOfOneUser<typeof nothing>(useStore.setState, useStore.getState, nothing)
  writing('su')({ name: '苏禾', level: 1 })
  // With 'su' signed in, neither call for 'lin' moves the store, so both answers are dropped.
  writing('lin')({ name: '林远' })
  reading('lin')({ level: 3 })
  expect(useStore.getState()).toEqual({ name: '苏禾', level: 1, userId: 'su' })
  useAuthStore.setState({ session: null })
})
