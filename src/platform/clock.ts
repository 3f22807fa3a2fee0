/** The device's time in ms. Rules get it handed in; stores and screens ask here. */
export const now = (): number => Date.now()
