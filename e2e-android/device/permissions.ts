import { type Permission, phone } from './phone'

/** After so many refusals the system no longer asks. */
const REFUSALS = 2

export async function checkPermission(name: Permission) {
  const { granted, refusals } = phone.permissions[name]
  const status = granted ? 'granted' : refusals > 0 ? 'denied' : 'undetermined'
  const more = name === 'location' ? { android: { accuracy: granted ? phone.locationAccuracy : 'none' } } : {}
  return { granted, status, canAskAgain: granted || refusals < REFUSALS, expires: 'never', ...more }
}

export async function requestPermission(name: Permission) {
  const grant = phone.permissions[name]
  // Who has given the approximate position is asked for the exact one.
  if (name === 'location' && grant.granted && grant.answer === 'allow') phone.locationAccuracy = 'fine'
  if (!grant.granted && grant.refusals < REFUSALS) {
    if (grant.answer === 'allow') grant.granted = true
    else grant.refusals += 1
  }
  return checkPermission(name)
}
