// What the points of explore routes look like on the map: drawings in a box of 48 by 48, filled by the app.

const SYMBOLS = {
  view: ['round', '#2F7D5B', '<path d="M4 38 17 14l8 13 5-7 14 18z"/><circle cx="35" cy="12" r="4"/>'],
  dune: ['round', '#C9772B', '<path d="M4 36c8 0 12-18 21-18 6 0 9 12 19 18z"/><path d="M4 42h40v-3H4z"/>'],
  rocks: ['stamp', '#A8472E', '<path d="M6 40V22l6-6h7l3 24zM25 40V12l7-5h5l5 33z"/>'],
  water: ['round', '#2C7FB8', '<path d="M24 6c8 11 12 17 12 23a12 12 0 0 1-24 0c0-6 4-12 12-23z"/>'],
  museum: ['stamp', '#7A4E9C', '<path d="M24 6 43 16v4H5v-4zM9 23h5v14H9zm12 0h6v14h-6zm13 0h5v14h-5zM5 40h38v4H5z"/>'],
  food: ['round', '#D1493F', '<path d="M12 6h3v14h2V6h3v15l-3 4v18h-4V25l-3-4V6zM30 6c6 3 7 13 4 20v17h-4z"/>'],
  camp: ['original', null, '<path fill="#E0782F" d="M24 8 44 40H4z"/><path fill="#7C3A1B" d="m24 20 9 20H15z"/>'],
  fuel: ['round', '#5F6B73', '<path d="M9 8h18v32H9zm4 5v9h10v-9zM30 16l6 6v14a3 3 0 0 1-6 0z"/>'],
  toilet: [
    'round',
    '#5F6B73',
    '<circle cx="16" cy="10" r="4"/><circle cx="33" cy="10" r="4"/><path d="M11 17h10v12h-2v12h-6V29h-2zM33 17l7 15h-4v9h-6v-9h-4z"/>',
  ],
} as const

/**
 * Taken from the keys above, so a new drawing is a valid code at once, and removing one fails the
 * type check wherever a place still uses it.
 */
export type SymbolCode = keyof typeof SYMBOLS

/**
 * Makes one drawing ready for the app. The view box has to match the 48 by 48 in which the paths
 * are drawn.
 */
export function symbolRecord(code: SymbolCode) {
  // 'camp' has a null colour, because its paths bring their own fills; the paths of the other
  // symbols have none.
  const [shape, color, svgBody] = SYMBOLS[code]
  return { code, shape, color, view_box: '0 0 48 48', svg_body: svgBody }
}
