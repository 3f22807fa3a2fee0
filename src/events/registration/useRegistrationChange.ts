import { useState } from 'react'
import type { Loaded } from '@/ui/loading/useLoaded'
import type { Registration } from './registration'

/** What a page shows, with what the user has just done to their registration; the server's next answer takes its place. */
export function useRegistrationChange<T extends { registration: Registration | null }>({ data }: Loaded<T>) {
  const [change, setChange] = useState<{ data: T; registration: Registration | null } | null>(null)
  return {
    shown: data && change?.data === data ? { ...data, registration: change.registration } : data,
    onChanged(registration: Registration | null) {
      if (data) setChange({ data, registration })
    },
  }
}
