/**
 * For a key whose label says what it is: a screen reader adds what it shows. The phone takes the text, a browser reads
 * the elements of these ids.
 */
export const spokenContent = (text: string, ...ids: string[]) => ({
  accessibilityValue: { text },
  'aria-describedby': ids.join(' '),
})
