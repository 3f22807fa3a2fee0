/*
 * Makes the version text that users see from the build's settings.
 */
import { buildSettings } from '@/platform/buildSettings'
import { fieldsOf, wordsOrNull } from '@/server/readers'

/** A build for acceptance tests names its commit. @public */
export function formatAppVersion(version: string, extra: unknown): string {
  const { buildEnv, buildCommit } = fieldsOf(extra)
  const commit = wordsOrNull(buildCommit)?.trim()
  // '1.4.0' with commit 'ab12' gives '1.4.0（ab12）' in a uat build and '1.4.0' in others.
  return buildEnv === 'uat' && commit ? `${version}（${commit}）` : version
}

export const resolveAppVersion = (): string =>
  formatAppVersion(buildSettings.versionName || '未知', buildSettings.extra)
