import { reloadInTurn } from './withoutReload'

/**
 * Starts the app's interface afresh; sign-in and stored data stay. Without network it fails: the browser would put
 * its own error page in place of the app.
 */
export async function reloadApp(_reason: string): Promise<void> {
  // Outside the turns: a network that gives no answer must hold up nobody.
  await fetch(window.location.href, { method: 'HEAD', cache: 'no-store' })
  await reloadInTurn(async () => window.location.reload())
}

/** A page may close itself only when a script opened it; otherwise an empty page is as far as it can leave. */
export function exitApp(): void {
  window.close()
  window.location.replace('about:blank')
}
