import { useState } from 'react'

/** The server's answer, and a function that puts what a change has given in its place, until the next answer. */
export function useTold<T>(data: T | null): [shown: T | null, tell: (given: T) => void] {
  const [told, setTold] = useState<{ after: T | null; given: T } | null>(null)
  return [told?.after === data ? told.given : data, (given) => setTold({ after: data, given })]
}
