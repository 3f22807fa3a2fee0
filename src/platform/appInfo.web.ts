import type { AppInfoModule } from './appInfo'
import { desk } from './desk'

/** Nobody installs a page; the phone on the desk got its app from somewhere. */
export const RanvikAppInfo: AppInfoModule | null = desk && {
  installSource: desk.installer,
  packageName: () => 'com.ranvik.mobile',
}
