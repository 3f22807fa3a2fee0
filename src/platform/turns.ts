/** Runs steps one after another, whatever becomes of each: for what is read, changed and written back. */
export function oneAfterAnother(): <T>(step: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve()
  return (step) => {
    const done = last.then(step)
    // The caller gets the failure; here only the order counts.
    last = done.catch(() => {})
    return done
  }
}

/** Lets so many jobs run at a time; the others wait for a place. */
export function severalAtOnce(most: number): <T>(job: () => Promise<T>) => Promise<T> {
  let running = 0
  const waiting: (() => void)[] = []
  return async (job) => {
    if (running < most) running += 1
    else await new Promise<void>((start) => waiting.push(start))
    try {
      return await job()
    } finally {
      // The place goes to the next one, or is free.
      const next = waiting.shift()
      if (next) next()
      else running -= 1
    }
  }
}

/**
 * Where only the latest of several counts: each call begins the next one, and gives whether that is still the latest. Who
 * ends something calls it, too.
 */
export function onlyLatest(): () => () => boolean {
  let last = 0
  return () => {
    last += 1
    const own = last
    return () => own === last
  }
}
