import { jest } from '@jest/globals'

// The presets put doubles in place of many parts of React Native. Those that the phone of device/ answers are the real
// ones again.

for (const real of [
  'expo-modules-core',
  'expo-file-system/legacy',
  'expo/src/winter/FormData',
  'react-native/Libraries/AppState/AppState',
  'react-native/Libraries/Linking/Linking',
  'react-native/Libraries/Utilities/useColorScheme',
]) {
  jest.dontMock(real)
}

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false })
