/** A heading as the instruments show it. */
export const headingText = (degrees: number | null): string => (degrees === null ? '---°' : `${Math.round(degrees)}°`)
