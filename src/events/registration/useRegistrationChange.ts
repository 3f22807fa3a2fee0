import type { Loaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import type { Registration } from './registration'

/** What a page shows, with what the user has just done to their registration. */
export function useRegistrationChange<T extends { registration: Registration | null }>({ data }: Loaded<T>) {
  const [shown, tell] = useTold(data)
  return { shown, onChanged: (registration: Registration | null) => data && tell({ ...data, registration }) }
}
