import { create } from '@/platform/store'
import type { PermissionKind } from './permissionRules'

type PermissionPromptMode = 'explain' | 'settings'

interface PermissionPrompt {
  kind: PermissionKind
  mode: PermissionPromptMode
  resolve(accepted: boolean): void
}

interface PermissionPromptState {
  pending: PermissionPrompt | null
  /** Gives the user's answer. A prompt that is still open is answered with false and makes way. */
  ask(kind: PermissionKind, mode: PermissionPromptMode): Promise<boolean>
  answer(accepted: boolean): void
}

export const usePermissionPrompt = create<PermissionPromptState>((set, get) => ({
  pending: null,
  ask(kind, mode) {
    get().answer(false)
    return new Promise((resolve) => set({ pending: { kind, mode, resolve } }))
  },
  answer(accepted) {
    const { pending } = get()
    set({ pending: null })
    pending?.resolve(accepted)
  },
}))
