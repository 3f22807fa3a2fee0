/*
 * Takes a signed-in phone's report on itself and on its roadbook downloads, and answers with the
 * asset list as that phone sees it. The three routes share `state.devices`: a report can change
 * who holds an asset number, and the next asset list shows it.
 */
import { signedIn } from '../wire/routes'
import { matching, nullable, oneOf, record, refuse, text } from '../wire/rules'

const deviceId = matching(/^dev-[a-z0-9]+-[0-9a-f]{16}$/, 'a device id like dev-android-0123456789abcdef')
/**
 * Holds a field to null: the key has its place in the body, but a value in it is refused.
 */
const unset = (value: unknown, name: string): null => (value === null ? null : refuse(name, 'null', value))

export const deviceRoutes = [
  signedIn(
    'POST /api/v1/mobile/devices/current',
    {
      body: record({
        device_id: deviceId,
        device_name: unset,
        platform: oneOf('android'),
        app_version: nullable(text),
        os_version: nullable(text),
        model: unset,
        asset_no: nullable(matching(/^[^\sa-z]{1,64}$/, 'an asset number without blanks, in capitals')),
        status: oneOf('online'),
      }),
    },
    ({ state, body }) => {
      // The remaining fields are checked but not stored.
      const { device_id, app_version, os_version, asset_no } = body
      state.devices.take({ device_id, app_version, os_version, asset_no })
      return { device_id }
    },
  ),

  signedIn(
    'POST /api/v1/mobile/downloads/roadbooks',
    {
      body: record({
        device_id: deviceId,
        event_id: text,
        stage_id: text,
        roadbook_id: text,
        roadbook_version_id: text,
        size_bytes: unset,
        status: oneOf('downloaded'),
      }),
    },
    ({ state, body }) => {
      // Appended without a look at earlier ones, so a download reported twice stands here twice.
      state.devices.downloads.push(body)
      return { status: 'downloaded' }
    },
  ),

  signedIn('GET /api/v1/mobile/device-assets', { query: ['device_id'] }, ({ state, query }) => ({
    assets: state.devices.assetsFor(text(query.get('device_id'), 'query.device_id')),
  })),
]
