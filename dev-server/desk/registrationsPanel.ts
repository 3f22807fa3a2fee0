import { byId, element, tell } from './controls'

export interface WaitingRegistration {
  user: string
  target: string
  /** The driver and, once they have accepted, the navigator. */
  crew: string
  name: string
}

function decision(label: string, registration: WaitingRegistration, approved: boolean): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'plain'
  button.textContent = label
  button.title = `${registration.crew} · ${registration.name}`
  button.addEventListener('click', () => {
    const { user, target } = registration
    void tell('PUT', 'registrations', { user, target, approved })
  })
  return button
}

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
      row.append(decision('通过', registration, true), decision('拒绝', registration, false))
      return row
    }),
  )
  if (registrations.length === 0) byId('registrations').append(element('li', '没有等待审核的报名。'))
}
