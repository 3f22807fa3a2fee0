import { oneAfterAnother } from './turns'

// A reload of the app drops every answer that is still on its way. What must not be lost like that takes turns with it.

const inTurn = oneAfterAnother()
let underWay = 0

/** For a step that a reload must not cut in two: each waits for the other. */
export async function withoutReload<T>(step: () => Promise<T>): Promise<T> {
  underWay += 1
  try {
    return await inTurn(step)
  } finally {
    underWay -= 1
  }
}

/** Whether a reload would come at once. */
export const mayReload = (): boolean => underWay === 0

/** Resolves when everything that was begun until now is over. */
export const whenMayReload = (): Promise<void> => inTurn(async () => {})

/** Nothing that a reload would lose begins between its order and the end of the page. */
export const untilGone = (): Promise<void> => new Promise((stays) => setTimeout(stays, 5000))
