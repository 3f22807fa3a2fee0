import { useForm } from './form/useForm'

/**
 * Something that the user started: one at a time, and its failure is kept, to be shown; with `dialogTitle` it is told in
 * a dialog.
 */
export const useTask = (fallback: string, dialogTitle?: string) =>
  useForm(null, fallback, { title: dialogTitle, isSeen: false })
