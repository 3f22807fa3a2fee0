import { useState } from 'react'

/** What a page shows of an answer, and the way to tell what a change has given: the server's next answer takes its place. */
export function useTold<T>(data: T | null): [shown: T | null, tell: (given: T) => void] {
  const [told, setTold] = useState<{ after: T | null; given: T } | null>(null)
  return [told?.after === data ? told.given : data, (given) => setTold({ after: data, given })]
}
