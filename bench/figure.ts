/** One figure that the app promises. */
export interface Figure {
  name: string
  value: string
  limit: string
  ok: boolean
}
