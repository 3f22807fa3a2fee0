/** Without a general name at its end, a browser that lacks the others takes the one for books. */
export const CONDENSED = 'sans-serif-condensed, "Roboto Condensed", "Arial Narrow", sans-serif'
