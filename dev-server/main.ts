/*
 * Starts the development server from the command line: reads the arguments, checks them, starts
 * the server and prints its addresses and the demo accounts. Whatever fails on the way is thrown
 * as an error and ends up in one handler at the bottom, which prints only the message and exits
 * with code 1.
 */
import { existsSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { DEMO_ACCOUNTS } from './accounts/accounts'
import { startDevServer } from './server'

// tsx dev-server/main.ts [--port 8000] [--web folder of a browser build | --app address of a bundler]

/** npm keeps for itself what has no dashes of its own before it. */
const OTHER_PORT = 'npm start -- --port 9000'

function readArguments() {
  try {
    return parseArgs({
      options: { port: { type: 'string', default: '8000' }, web: { type: 'string' }, app: { type: 'string' } },
    })
  } catch (error) {
    // parseArgs throws on unknown options and on stray words. `npm start --port 9000` ends here,
    // since npm keeps the option and passes on a bare 9000.
    throw new Error(`${(error as Error).message}. For another port: ${OTHER_PORT}`)
  }
}

async function main(): Promise<void> {
  const { values } = readArguments()
  const port = Number(values.port)
  // Text such as 80a becomes NaN and fails the first test. Port 0 lets the system pick a free one,
  // so the addresses printed below come from the started server, not from this number.
  if (!Number.isInteger(port) || port < 0 || port > 65_535)
    throw new Error(`--port takes a number from 0 to 65535, not ${values.port}.`)
  if (values.web && !existsSync(`${values.web}/index.html`))
    throw new Error(`${values.web} holds no browser build (index.html).`)

  const { url } = await startDevServer({ port, webRoot: values.web, bundler: values.app, quiet: false }).catch(
    (error) => {
      if (error.code === 'EADDRINUSE')
        throw new Error(`Port ${port} is taken: end what uses it, or take another one: ${OTHER_PORT}`)
      throw error
    },
  )

  const accounts = DEMO_ACCOUNTS.map(({ displayName, phone, password }) => `${phone}  ${password}  ${displayName}`)
  console.log(`
  Desk       ${url}/desk
  App        ${url}/
  Accounts   ${accounts.join('\n             ')}
             Any other phone number signs in by a code, which is printed here.

  Ctrl+C ends the server.
`)
}

main().catch((error: Error) => {
  console.error(error.message)
  process.exit(1)
})
