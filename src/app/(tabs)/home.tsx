import { Redirect } from 'expo-router'
import { tabHref } from '@/ui/screen/openTab'

/** Links of earlier versions lead here. */
export default function LegacyHomeRedirect() {
  return <Redirect href={tabHref('trips')} />
}
