import { useForm } from './form/useForm'

/** For a page that ends with its save. `place` names its form, where it has one. */
export function useSaveAndLeave<Typed extends object>(
  fallback: string,
  leave: () => void,
  place: string | null = null,
) {
  const { busy, run, ...form } = useForm<Typed>(place, fallback)

  /** `then` follows from what the save gave, and is done before the page is left. */
  async function saveAndLeave<T>(save: () => Promise<T>, then: (given: T) => unknown = () => {}): Promise<void> {
    await run(save, async (given) => {
      await then(given)
      // A user who has left meanwhile must not be taken one page further.
      if (form.isShown()) leave()
    })
  }

  return { ...form, saving: busy, saveAndLeave }
}
