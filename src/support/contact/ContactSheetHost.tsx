/*
 * Waits for the first contact request, then loads the sheet's code and keeps the sheet mounted
 * from then on.
 */
import { type ComponentType, useEffect, useState } from 'react'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useContactStore } from './contactStore'

/** The forms are loaded with the first request. */
export function ContactSheetHost() {
  const isWanted = useContactStore(({ request }) => request !== null)
  const [loaded, setLoaded] = useState<{ Sheet: ComponentType } | null>(null)

  useEffect(() => {
    if (!isWanted || loaded) return
    import('./sheet/ContactSheet').then(
      ({ ContactSheet }) => setLoaded({ Sheet: ContactSheet }),
      () => {
        // Clearing the request lets the next one turn isWanted true again, which reruns the effect
        // and retries the import.
        useContactStore.getState().close()
        appAlert('表单没有打开', '网络不通，联网后再试。')
      },
    )
  }, [isWanted, loaded])
  return loaded && <loaded.Sheet />
}
