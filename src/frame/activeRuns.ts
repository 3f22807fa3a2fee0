/** Tells whether a run is under way that a reload of the app would interrupt. */
type ActiveRunCheck = () => boolean

const checks: ActiveRunCheck[] = []

/** For the areas that drive stage runs; called once, when their code is loaded. */
export function addActiveRunCheck(check: ActiveRunCheck): void {
  checks.push(check)
}

export const isStageRunActive = (): boolean => checks.some((check) => check())
