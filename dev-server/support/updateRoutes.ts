/*
 * Tells a phone whether the offered version is newer than its own, and counts first openings on
 * the way.
 */
import { open } from '../wire/routes'
import { matching, oneOf } from '../wire/rules'

const MB = 1024 * 1024

export const updateRoutes = [
  open('GET /api/v1/public/app-update', { query: ['app', 'code', 'source', 'first'] }, ({ state, query }) => {
    // Called only for its check; the value itself is not used. A missing parameter reaches the
    // rule as undefined.
    oneOf('mobile')(query.get('app') ?? undefined, 'app')
    const code = Number(matching(/^[1-9]\d*$/, 'a version code')(query.get('code') ?? undefined, 'code'))
    oneOf('official', 'store')(query.get('source') ?? undefined, 'source')
    if (query.has('first')) {
      oneOf('true')(query.get('first') ?? undefined, 'first')
      state.versions.firstOpens += 1
    }
    // The offer counts only for older phones: with 86 on offer, code 85 gets the update and code
    // 86 gets none.
    const { update, versionName, versionCode } = state.versions.offered
    return {
      update: versionCode > code ? update : 'none',
      latest: {
        version_name: versionName,
        version_code: versionCode,
        size_bytes: Math.round(61.4 * MB),
        notes: ['记录轨迹更省电（仍要保持屏幕常亮）', '路书换版时，只下载改过的图', '修复两处小问题'],
        published_at: '2026-12-20T10:00:00+08:00',
      },
    }
  }),
]
