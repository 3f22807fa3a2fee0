/**
 * For an effect whose work comes with code of its own: begins once that has arrived, and gives the function that ends
 * it, at whatever moment. Where the code can't be had, the work is left out until the next time.
 */
export function onceLoaded<Code>(load: () => Promise<Code>, begin: (code: Code) => () => void): () => void {
  let isOver = false
  const begun = load().then(
    (code) => (isOver ? null : begin(code)),
    () => null,
  )
  return () => {
    isOver = true
    void begun.then((end) => end?.())
  }
}
