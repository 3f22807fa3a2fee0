/** For a key that stays pressed: a phone calls it selected, a browser pressed. */
export const pressedKey = (isPressed: boolean | undefined) => ({
  accessibilityState: { selected: isPressed },
  'aria-pressed': isPressed,
})
