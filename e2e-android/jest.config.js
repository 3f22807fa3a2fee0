// The Android half of the app on Node: React Native's own code for Android, with a phone that device/ makes up.
const preset = require('jest-expo/android/jest-preset')

module.exports = {
  ...preset,
  rootDir: `${__dirname}/..`,
  testMatch: ['<rootDir>/e2e-android/*.journey.ts'],
  resolver: './e2e-android/resolver.js',
  testEnvironment: './e2e-android/environment.js',
  setupFiles: [...preset.setupFiles, './e2e-android/setup.ts'],
  transform: {
    ...preset.transform,
    '\\.[jt]sx?$': [
      'babel-jest',
      {
        babelrc: false,
        configFile: false,
        presets: ['babel-preset-expo'],
        plugins: [`${__dirname}/importsAreRequires.js`],
        caller: { name: 'metro', bundler: 'metro', platform: 'android' },
      },
    ],
  },
  testTimeout: 300_000,
  maxWorkers: 4,
}
