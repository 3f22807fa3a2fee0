import { createContext, useContext } from 'react'
import { type create as Create, createStore, type StateCreator, type StoreApi, useStore } from 'zustand'

/** Whether what stands here is to be seen. A page that lies behind another one neither watches nor ticks. */
export const InFront = createContext(true)

type Select<State, Part> = (state: State) => Part

function useShown<State, Part>(store: StoreApi<State>, silent: StoreApi<State>, select?: Select<State, Part>) {
  return useStore(useContext(InFront) ? store : silent, select as Select<State, Part>)
}

function shownStore<State>(initial: StateCreator<State>) {
  const store = createStore<State>(initial)
  const silent = { ...store, subscribe: () => () => {} }
  return Object.assign(<Part>(select?: Select<State, Part>) => useShown(store, silent, select), store)
}

/** As the library's own, with a hook that stands still behind other pages: fixes come several times a second. */
export const create = (<State>(initial?: StateCreator<State>) =>
  initial ? shownStore(initial) : shownStore) as typeof Create

export async function until<State>(
  store: Pick<StoreApi<State>, 'getState' | 'subscribe'>,
  isSo: (state: State) => boolean,
) {
  if (isSo(store.getState())) return
  await new Promise<void>((resolve) => {
    const stop = store.subscribe((state) => {
      if (!isSo(state)) return
      stop()
      resolve()
    })
  })
}
