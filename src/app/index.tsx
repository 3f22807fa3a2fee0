/*
 * Sends the root path on to the discover tab.
 */
import { ToTab } from '@/ui/screen/ToTab'

export default function IndexRedirect() {
  return <ToTab name="discover" />
}
