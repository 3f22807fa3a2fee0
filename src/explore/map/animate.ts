const easeOut = (part: number) => 1 - (1 - part) ** 3

/** Calls `step` with each frame, from 0 to 1 and slower towards the end. Gives the function that stops it. */
export function animate(durationMs: number, step: (part: number) => void): () => void {
  let start: number | null = null
  let frame = requestAnimationFrame(function next(time) {
    start ??= time
    const part = Math.min(1, (time - start) / durationMs)
    step(easeOut(part))
    if (part < 1) frame = requestAnimationFrame(next)
  })
  return () => cancelAnimationFrame(frame)
}
