import { create } from '@/platform/store'
import type { PolicyKind } from './policyDocument'

interface PolicyReaderState {
  /** The open document. */
  kind: PolicyKind | null
  /** How many modals on screen carry a reader of their own; while there is one, the reader over the whole app rests. */
  inlineHosts: number
  open: (kind: PolicyKind) => void
  close: () => void
  /** Returns what detaches it again. */
  attachInline: () => () => void
}

export const usePolicyReader = create<PolicyReaderState>((set) => ({
  kind: null,
  inlineHosts: 0,
  open: (kind) => set({ kind }),
  close: () => set({ kind: null }),
  attachInline: () => {
    set(({ inlineHosts }) => ({ inlineHosts: inlineHosts + 1 }))
    return () => set(({ inlineHosts }) => ({ inlineHosts: Math.max(0, inlineHosts - 1) }))
  },
}))

export const openPolicyReader = (kind: PolicyKind): void => usePolicyReader.getState().open(kind)
