import { openTab } from '@/ui/screen/openTab'
import { rememberToolAfterLogin } from './toolAccess'

/** Leads to the sign-in forms; the tool opens by itself once somebody has signed in. */
export function goLoginForTool(path?: string): void {
  if (path !== undefined) rememberToolAfterLogin(path)
  openTab('profile')
}
