import { fileURLToPath } from 'node:url'
import { transformWithOxc } from 'vite'
import { defineConfig } from 'vitest/config'

const path = (name: string) => fileURLToPath(new URL(name, import.meta.url))

/** Expo's packages ship JSX in plain .js files. */
const jsxInExpoPackages = {
  name: 'jsx-in-expo-packages',
  enforce: 'pre' as const,
  transform: (code: string, id: string) =>
    /node_modules\/@?expo.*\.js$/.test(id) ? transformWithOxc(code, id, { lang: 'jsx' }) : null,
}

export default defineConfig({
  plugins: [jsxInExpoPackages],
  define: { __DEV__: 'false', 'process.env.EXPO_OS': '"web"', 'process.env.EXPO_PUBLIC_DEVELOPMENT': '"1"' },
  resolve: {
    // The app's own services of the device run on Node here: real files in a folder of the test's own, a secure
    // store that can be told to fail, a build that talks to the test's own local server.
    alias: [
      {
        find: /^@\/platform\/(?:\w+\/)?(files|byteFiles|pictureFiles|secureStore|buildSettings)$/,
        replacement: path('./test/platform/$1.ts'),
      },
      { find: /^\.\/(files|byteFiles)$/, replacement: path('./test/platform/$1.ts') },
      { find: /^@\//, replacement: path('./src/') },
      { find: /^react-native$/, replacement: 'react-native-web' },
      { find: /^expo-router(\/react-navigation)?$/, replacement: path('./test/expoRouter.tsx') },
    ],
    extensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.mjs', '.js', '.json'],
    mainFields: ['module', 'main'],
  },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'dev-server/**/*.test.ts', 'scripts/**/*.test.ts'],
    globalSetup: './test/temporaryFolder.ts',
    setupFiles: ['./test/setup.ts'],
    server: { deps: { inline: [/react-native/, /expo/] } },
    // Enough for a machine that is busy with other things; a test that hangs still ends.
    testTimeout: 180_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    restoreMocks: true,
    unstubGlobals: true,
  },
})
