import type { StoreApi, UseBoundStore } from 'zustand'

/**
 * One store out of a state and the actions that work on it from modules of their own. They join it here, where nothing
 * depends on them.
 */
export function withActions<State, Actions extends object>(
  state: UseBoundStore<StoreApi<State>>,
  actions: Actions,
): UseBoundStore<StoreApi<State & Actions>> {
  const store = state as unknown as UseBoundStore<StoreApi<State & Actions>>
  store.setState(actions as Partial<State & Actions>)
  return store
}
