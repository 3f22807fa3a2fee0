/** For what runs once for everybody: from the first holder until each has called the function that it got. */
export function createShared(start: () => () => void) {
  let holders = 0
  let stop = () => {}
  return {
    isHeld: () => holders > 0,
    acquire(): () => void {
      holders += 1
      if (holders === 1) stop = start()
      let isHeld = true
      return () => {
        if (!isHeld) return
        isHeld = false
        holders -= 1
        if (holders === 0) stop()
      }
    },
  }
}
