/*
 * Ties the registration fields to what users are told: a field's `documentedAs` words must stand
 * in both the list and the privacy policy, or its case fails.
 */
import { expect, it } from 'vitest'
import { privacyPolicy } from '@/consent/policies/privacyPolicy'
import { fieldOf, PROFILE_FIELDS } from '@/events/registration/registrationFields'
import { collectedInfo } from './collectedInfo'

it.each(PROFILE_FIELDS)('users are told that a registration collects %s', (field) => {
  const { documentedAs } = fieldOf(field)
  const listed = collectedInfo(true).filter(({ feature }) => feature.includes('报名'))
  expect(listed.map(({ info }) => info).join()).toContain(documentedAs)
  expect(JSON.stringify(privacyPolicy)).toContain(documentedAs)
})
