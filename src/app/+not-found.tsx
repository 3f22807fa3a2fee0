import { Redirect } from 'expo-router'

/** A link to a page that this version doesn't have leads to the start. */
export default function UnknownRoute() {
  return <Redirect href="/" />
}
