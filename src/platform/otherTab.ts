/** Calls back with whether the app is open elsewhere, now and when that changes. On a phone it never is. */
export function watchOtherTab(onChange: (isOpenElsewhere: boolean) => void): void {
  onChange(false)
}
