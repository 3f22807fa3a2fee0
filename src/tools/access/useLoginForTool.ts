import { useOpenTab } from '@/ui/screen/openTab'
import { rememberToolAfterLogin } from './toolAccess'

/** Leads to the sign-in forms; the tool opens by itself once somebody has signed in. */
export function useLoginForTool(): (path: string) => void {
  const openTab = useOpenTab()
  return (path) => {
    rememberToolAfterLogin(path)
    openTab('profile')
  }
}
