import type { StoreApi, UseBoundStore } from 'zustand'

/**
 * Makes one store out of a state and its actions, which stand in modules of their own and use the state. They join it here,
 * where nothing depends on them.
 */
export function withActions<State, Actions extends object>(
  state: UseBoundStore<StoreApi<State>>,
  actions: Actions,
): UseBoundStore<StoreApi<State & Actions>> {
  const store = state as unknown as UseBoundStore<StoreApi<State & Actions>>
  store.setState(actions as Partial<State & Actions>)
  return store
}
