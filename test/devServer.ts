import type { DevServer } from '../dev-server/server'

/** The local server of this test file, started by test/setup.ts. */
export const devServer = (): DevServer => (globalThis as unknown as { devServer: DevServer }).devServer
