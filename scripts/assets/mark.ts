// The app's mark: a route drawn in one stroke, as a roadbook draws a junction, from the ball where you stand to the
// arrow where you go. It reads as an R.

const ROUTE = '#F5F1E8'
const BALL = '#FF5A1F'
const LAUNCHER_BACKGROUND = '#0B0B0B'

function mark(route: string, ball: string): string {
  return `
    <path d="M 330 702 V 330 H 560 A 118 118 0 0 1 560 566 H 452 L 612 742" fill="none" stroke="${route}"
      stroke-width="84" stroke-linejoin="round"/>
    <path d="M 690 828 L 520 790 L 668 655 Z" fill="${route}" stroke="${route}" stroke-width="22" stroke-linejoin="round"/>
    <circle cx="330" cy="738" r="82" fill="${ball}"/>`
}

const square = (content: string, scale: number) => `
  <svg xmlns="http://www.w3.org/2000/svg" width="1024" height="1024" viewBox="0 0 1024 1024">
    ${content.replace('@', `translate(512 512) scale(${scale}) translate(-505 -560)`)}
  </svg>`

const placed = (content: string) => `<g transform="@">${content}</g>`

/** The whole icon, for the browser and for launchers that cut no shape of their own. */
export const appIcon = () =>
  square(`<rect width="1024" height="1024" fill="${LAUNCHER_BACKGROUND}"/>${placed(mark(ROUTE, BALL))}`, 1.12)

/** Launchers show the middle two thirds at most, cut to a shape of their choice. */
export const adaptiveForeground = () => square(placed(mark(ROUTE, BALL)), 0.8)
export const adaptiveMonochrome = () => square(placed(mark('#FFFFFF', '#FFFFFF')), 0.8)
export const splashIcon = () => square(placed(mark(ROUTE, BALL)), 0.9)
