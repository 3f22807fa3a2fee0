import { type DevServer, startDevServer } from '../dev-server/server'

// Each test file that talks to the server has one of its own, so that its moods disturb nobody else. Kept where it
// outlasts a restart of the app, which loads all modules anew.
const shared = globalThis as { devServer?: DevServer }
shared.devServer ??= await startDevServer({ port: 0 })
const server = shared.devServer

export const devServer = (): DevServer => server

/**
 * What the server couldn't take as it was sent, for a test that sends nonsense on purpose. A mistake that no test has taken
 * fails the one in which it was made.
 */
export const takeMistakes = (): string[] => server.state.mistakes.splice(0)
