declare module '*.wav' {
  /** What the sound player takes: an asset number on Android, an address in the browser. */
  const sound: number | string
  export default sound
}
