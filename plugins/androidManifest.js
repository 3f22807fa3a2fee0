const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/** The URL schemes of the navigation apps that a start location can be handed to. */
const NAVIGATION_SCHEMES = ['amapuri', 'baidumap', 'qqmap']

/**
 * A Bluetooth keyboard or remote that comes or goes, and another size of type. For a change that is not named here the
 * system makes the window anew, and the user is thrown out of the page.
 */
const TAKEN_AS_THEY_COME = ['navigation', 'fontScale']

/** What libraries declare for things that the app doesn't do: positions in the background, reading codes. */
const UNUSED = {
  service: 'expo.modules.location.services.LocationTaskService',
  'meta-data': 'com.google.mlkit.vision.DEPENDENCIES',
}

/** In place of what an earlier run has put there: the project may be generated over itself. */
const replaced = (list = [], isOurs, ours) => [...list.filter((one) => !isOurs(one)), ours]

/** What no setting of the app's configuration covers. */
module.exports = (config) =>
  withAndroidManifest(config, ({ modResults, ...rest }) => {
    const { manifest } = modResults
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults)
    application.$['android:usesCleartextTraffic'] = 'true'
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(modResults)
    const changes = new Set([...activity.$['android:configChanges'].split('|'), ...TAKEN_AS_THEY_COME])
    activity.$['android:configChanges'] = [...changes].join('|')
    for (const [kind, name] of Object.entries(UNUSED)) {
      const removal = { $: { 'android:name': name, 'tools:node': 'remove' } }
      application[kind] = replaced(application[kind], ({ $ }) => $['android:name'] === name, removal)
    }
    const intent = NAVIGATION_SCHEMES.map((scheme) => ({
      action: [{ $: { 'android:name': 'android.intent.action.VIEW' } }],
      data: [{ $: { 'android:scheme': scheme } }],
    }))
    const asksForMaps = (queries) => JSON.stringify(queries).includes(`"${NAVIGATION_SCHEMES[0]}"`)
    manifest.queries = replaced(manifest.queries, asksForMaps, { intent })
    return { modResults, ...rest }
  })
