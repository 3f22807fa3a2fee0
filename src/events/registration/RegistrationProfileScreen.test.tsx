// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { Browsing } from '@/ui/screen/browsing'
import { RegistrationProfileScreen } from './RegistrationProfileScreen'

afterEach(cleanup)

test('whoever looks around without consent reads what signing in is good for here', () => {
  expect(useAuthStore.getState().isHydrated).toBe(false)
  render(
    <Browsing value>
      <RegistrationProfileScreen />
    </Browsing>,
  )
  screen.getByText('登录后才能填写。')
})
