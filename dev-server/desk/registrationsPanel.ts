import { button, byId, element, tell } from './controls'
import type { Words } from './words'

export interface WaitingRegistration {
  user: string
  target: string
  /** The driver and, once they have accepted, the navigator. */
  crew: string
  name: string
}

const decision = (label: Words, { user, target }: WaitingRegistration, approved: boolean) =>
  button(label, () => void tell('PUT', 'registrations', { user, target, approved }))

/** Whether the demo event is for all, or asks for a registration as real ones do. */
export function entrySwitch(): (byApproval: boolean) => void {
  const input = byId<HTMLInputElement>('by-approval')
  input.addEventListener('change', () => void tell('PUT', 'entry', { by_approval: input.checked }))
  return (byApproval) => {
    input.checked = byApproval
  }
}

/** The desk decides in the organiser's place who takes part. */
export function drawRegistrations(registrations: WaitingRegistration[]): void {
  byId('registrations').replaceChildren(
    ...registrations.map((registration) => {
      const row = document.createElement('li')
      row.append(element('span', `${registration.crew} · ${registration.name}`))
      row.append(decision(['通过', 'Accept'], registration, true), decision(['拒绝', 'Refuse'], registration, false))
      return row
    }),
  )
  if (registrations.length === 0)
    byId('registrations').append(element('li', ['没有等待审核的报名。', 'No registration waits.']))
}
