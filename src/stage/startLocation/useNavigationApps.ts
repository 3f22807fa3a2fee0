import { useEffect, useState } from 'react'
import { platformName } from '@/platform/buildSettings'
import { canOpenLink, openLink } from '@/platform/otherApps/links'
import {
  appsForPlatform,
  loadPreferredNavApp,
  type NavApp,
  type NavAppId,
  type NavTarget,
  probeUrlFor,
  savePreferredNavApp,
} from './navigationApps'

async function isThere(app: NavApp): Promise<boolean> {
  const probe = probeUrlFor(app, platformName)
  return probe === null || canOpenLink(probe).catch(() => false)
}

/** The navigation apps of this phone, and the one that the user wants from now on. */
export function useNavigationApps(visible: boolean) {
  const [offered, setOffered] = useState<NavApp[] | null>(null)
  const [preferredId, setPreferredId] = useState<NavAppId | null>(null)

  useEffect(() => {
    if (!visible) return
    let isWanted = true
    loadPreferredNavApp().then(setPreferredId)
    const apps = appsForPlatform(platformName)
    Promise.all(apps.map(isThere)).then((there) => {
      if (isWanted) setOffered(apps.filter((_, index) => there[index]))
    })
    return () => {
      isWanted = false
    }
  }, [visible])

  const prefer = (id: NavAppId | null) => {
    setPreferredId(id)
    void savePreferredNavApp(id)
  }

  return {
    /** Null until the phone has been asked. */
    offered,
    preferred: offered?.find(({ id }) => id === preferredId) ?? null,
    prefer,
    /** Rejects when the app can't be opened after all. */
    open: (app: NavApp, target: NavTarget) => openLink(app.urlFor(target, platformName)),
  }
}
