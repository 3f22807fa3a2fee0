// A development build that talks to the local server of its test file, see test/setup.ts.

export const buildSettings = {
  versionName: '1.18.0',
  androidVersionCode: 85,
  packageId: 'com.ranvik.mobile',
  extra: {
    apiBaseUrl: process.env.RANVIK_TEST_SERVER ?? 'http://127.0.0.1:9',
    releaseFallbackBaseUrl: 'https://www.ranvik-test.example',
    productionDomain: 'ranvik.example',
    testDomain: 'ranvik-test.example',
  } as Record<string, unknown>,
}

export const platformName = 'android'
export const systemVersion = '35'
export const deviceModel = { brand: 'Xiaomi', model: '23127PN0CC' }
export const pageOrigin = null
