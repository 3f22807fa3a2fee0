/** A heading as the instruments show it. */
export const courseText = (degrees: number | null): string => (degrees === null ? '---°' : `${Math.round(degrees)}°`)
