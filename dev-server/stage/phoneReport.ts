/*
 * Checks the report that a phone sends before a stage and sums it up as blocked, warning or ok.
 */
import { flag, matching, nullable, number, oneOf, record, text, whole } from '../wire/rules'

/**
 * The network and pending counts are accepted but have no influence on `judge`.
 */
export const phoneReport = record({
  location_permission: oneOf('granted', 'denied', 'restricted', 'unknown'),
  location_accuracy_m: nullable(number(0)),
  location_provider: oneOf('device'),
  has_recent_fix: flag,
  network_reachable: flag,
  network_type: nullable(text),
  roadbook_cached: flag,
  pending_points: whole(0),
  pending_node_passes: whole(0),
  app_version: nullable(text),
  device_model: text,
  battery_level: nullable(number(0, 1)),
  battery_charging: flag,
  battery_optimized: flag,
  checked_at: matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/, 'a UTC time with milliseconds'),
})

export type PhoneReport = ReturnType<typeof phoneReport>

/** The organiser's view of a phone: what it can't do without, and what should be better. */
export function judge(phone: PhoneReport) {
  // A missing fix is named only once the permission is granted, since without it the first issue
  // already explains the lack.
  const blocking = [
    phone.location_permission !== 'granted' && '定位权限未授予',
    phone.location_permission === 'granted' && !phone.has_recent_fix && '尚未获得有效定位',
    !phone.roadbook_cached && '本地未缓存该赛段路书',
  ].filter((issue) => issue !== false)
  // The level runs from 0 to 1, so 0.29 is low and 0.3 isn't. An unknown level or a charging phone
  // raises no warning.
  const low = phone.battery_level !== null && phone.battery_level < 0.3 && !phone.battery_charging
  const warnings = [low && '电量偏低，请接上车充', phone.battery_optimized && '请关闭省电限制'].filter(
    (issue) => issue !== false,
  )
  // One blocking issue outweighs any warnings, yet both are listed, blocking ones first. The time
  // is the server's, not the phone's.
  return {
    result: blocking.length > 0 ? 'blocked' : warnings.length > 0 ? 'warning' : 'ok',
    issues: [...blocking, ...warnings],
    checked_at: new Date().toISOString(),
  }
}
