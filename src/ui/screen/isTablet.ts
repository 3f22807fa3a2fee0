const TABLET_FROM = 600

/** However it is held. */
export const isTablet = ({ width, height }: { width: number; height: number }): boolean =>
  Math.min(width, height) >= TABLET_FROM
