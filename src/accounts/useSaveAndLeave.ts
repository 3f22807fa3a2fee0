import { useEffect, useRef, useState } from 'react'
import { useGoBack } from '@/ui/screen/goBack'

/** For a screen that ends with its save: one save at a time, then back; a failure is kept, to be shown. */
export function useSaveAndLeave(fallback: string) {
  const goBack = useGoBack()
  const [saving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const shown = useRef(true)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])

  async function saveAndLeave(save: () => Promise<unknown>): Promise<void> {
    if (saving) return
    setSaving(true)
    setError(null)
    try {
      await save()
      // Who left in the meantime must not be taken one screen further back.
      if (shown.current) goBack()
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || fallback)
    } finally {
      setSaving(false)
    }
  }

  return { saving, error, saveAndLeave }
}
