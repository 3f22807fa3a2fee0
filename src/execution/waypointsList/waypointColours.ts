/** The same in light and dark, like the instruments. */
export const WAYPOINT_COLOURS = {
  text: '#111820',
  muted: '#66717F',
  border: '#DCE2E8',
  quiet: '#F1F4F7',
  validated: '#177245',
  validatedGround: '#E6F5EC',
  missed: '#C2261B',
  missedGround: '#FDECEA',
  target: '#0B7A70',
}
