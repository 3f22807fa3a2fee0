import { existsSync } from 'node:fs'
import { parseArgs } from 'node:util'
import { DEMO_ACCOUNTS } from './accounts/accounts'
import { startDevServer } from './server'

// tsx dev-server/main.ts [--port 8000] [--web folder of a browser build | --app address of a bundler]

async function main(): Promise<void> {
  const { values } = parseArgs({
    options: { port: { type: 'string', default: '8000' }, web: { type: 'string' }, app: { type: 'string' } },
  })
  const port = Number(values.port)
  if (!Number.isInteger(port) || port < 0 || port > 65_535)
    throw new Error(`--port 需要 0 到 65535 的数字，不是 ${values.port}`)
  if (values.web && !existsSync(`${values.web}/index.html`))
    throw new Error(`${values.web} 里没有浏览器版本（index.html）`)

  const { url } = await startDevServer({ port, webRoot: values.web, bundler: values.app, quiet: false }).catch(
    (error) => {
      if (error.code === 'EADDRINUSE')
        throw new Error(`端口 ${port} 已被占用，请先关掉占用它的程序，或用 --port 换一个。`)
      throw error
    },
  )

  const accounts = DEMO_ACCOUNTS.map(({ displayName, phone, password }) => `${phone}  ${password}  ${displayName}`)
  console.log(`
  试驾台   ${url}/desk
  应用     ${url}/
  账号     ${accounts.join('\n           ')}
           其他手机号用短信验证码登录，验证码会打印在这里

  按 Ctrl+C 结束
`)
}

main().catch((error: Error) => {
  console.error(error.message)
  process.exit(1)
})
