import { Redirect } from 'expo-router'

/** Links of earlier versions lead here. */
export default function LegacyHomeRedirect() {
  return <Redirect href="/(tabs)/trips" />
}
