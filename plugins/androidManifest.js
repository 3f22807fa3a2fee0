const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/** The URL schemes of the navigation apps that a start location can be handed to. */
const NAVIGATION_SCHEMES = ['amapuri', 'baidumap', 'qqmap']

/** What no setting of the app's configuration covers: plain http, and the apps that it may look for. */
module.exports = (config) =>
  withAndroidManifest(config, ({ modResults, ...rest }) => {
    AndroidConfig.Manifest.getMainApplicationOrThrow(modResults).$['android:usesCleartextTraffic'] = 'true'
    const intent = NAVIGATION_SCHEMES.map((scheme) => ({
      action: [{ $: { 'android:name': 'android.intent.action.VIEW' } }],
      data: [{ $: { 'android:scheme': scheme } }],
    }))
    modResults.manifest.queries = [...(modResults.manifest.queries ?? []), { intent }]
    return { modResults, ...rest }
  })
