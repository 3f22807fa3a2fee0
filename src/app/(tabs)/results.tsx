import { Redirect } from 'expo-router'

/** Links of earlier versions lead here. */
export default function LegacyResultsRedirect() {
  return <Redirect href="/results-archive" />
}
