import { useState } from 'react'
import type { Loaded } from './useLoaded'

/** For a screen that loads again when it is pulled down; loads of other causes don't show there. */
export function usePull({ isLoading, reload }: Pick<Loaded<unknown>, 'isLoading' | 'reload'>) {
  const [isPulled, setPulled] = useState(false)
  return {
    refreshing: isPulled && isLoading,
    onRefresh: () => {
      setPulled(true)
      reload()
    },
  }
}
