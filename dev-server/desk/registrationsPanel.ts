import { byId, element } from './controls'

export interface WaitingRegistration {
  user: string
  target: string
  driver: string
  name: string
}

function decision(label: string, registration: WaitingRegistration, approved: boolean): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'plain'
  button.textContent = label
  button.title = `${registration.driver} · ${registration.name}`
  button.addEventListener('click', () => {
    const { user, target } = registration
    const headers = { 'content-type': 'application/json' }
    void fetch('/dev/registrations', { method: 'PUT', headers, body: JSON.stringify({ user, target, approved }) })
  })
  return button
}

/** The desk decides in the organiser's place who takes part. */
export function drawRegistrations(registrations: WaitingRegistration[]): void {
  byId('registrations').replaceChildren(
    ...registrations.map((registration) => {
      const row = document.createElement('li')
      row.append(element('span', `${registration.driver} · ${registration.name}`))
      row.append(decision('通过', registration, true), decision('拒绝', registration, false))
      return row
    }),
  )
  if (registrations.length === 0) byId('registrations').append(element('li', '没有等待审核的报名。'))
}
