// Makes a fresh machine ready: the right Node, the packages, a browser for the tests. Plain JavaScript on Node
// alone, since nothing is installed yet when it runs.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import {
  accessSync,
  constants,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const at = (path) => join(root, path)

const { engines } = JSON.parse(readFileSync(at('package.json'), 'utf8'))

/** Ends the command with one sentence that says what to do. */
export function giveUp(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

/** Runs a command with its output shown; false when it failed. Who ends this one ends both. */
export async function run(command, args, env = {}) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })
  const end = (signal) => {
    child.once('exit', () => process.exit(1))
    child.kill(signal)
  }
  for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, end)
  const [code] = await once(child, 'exit').catch(() => [])
  for (const signal of ['SIGTERM', 'SIGHUP']) process.off(signal, end)
  return code === 0
}

/** A folder for what a command puts aside. It goes with the command, also when that gives up. */
export function temporaryFolder(name) {
  const folder = mkdtempSync(join(tmpdir(), `ranvik-${name}-`))
  process.once('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}

/** Without what a release was given in the same shell: an app to try out, or to test, must not talk to its server. */
export const withoutDeployment = () =>
  Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('RANVIK_')))

/** A program of the installed packages. */
export const tool = (name) => at(`node_modules/.bin/${name}`)

const packagesIn = (lock) => JSON.parse(readFileSync(at(lock), 'utf8')).packages

/** npm writes down what it has installed, also when somebody has called it by hand. */
function arePackagesThere() {
  const record = 'node_modules/.package-lock.json'
  if (!existsSync(at(record))) return false
  const there = packagesIn(record)
  return Object.entries(packagesIn('package-lock.json')).every(
    ([place, { version, optional }]) => place === '' || optional || there[place]?.version === version,
  )
}

/** Whether package.json admits this Node: each of its ranges begins at a version, and `^` ends it with that major one. */
export function isNodeAdmitted(version) {
  const numbers = (text) => [0, 1, 2].map((place) => Number(text.split('.')[place] ?? 0))
  const [major, minor, patch] = numbers(version)
  return engines.node.split(' || ').some((range) => {
    const [fromMajor, fromMinor, fromPatch] = numbers(range.replace(/^\D+/, ''))
    if (major !== fromMajor) return major > fromMajor && range.startsWith('>=')
    return minor > fromMinor || (minor === fromMinor && patch >= fromPatch)
  })
}

export function ensurePackages() {
  if (!isNodeAdmitted(process.versions.node)) giveUp(`Ranvik needs Node ${engines.node}; this is ${process.version}.`)
  if (arePackagesThere()) return
  console.log('Installing the packages (about a minute, only this time) …')
  const { status, stdout, stderr } = spawnSync('npm', ['ci', '--include=dev', '--loglevel=error'], {
    cwd: root,
    encoding: 'utf8',
  })
  if (status !== 0) {
    const output = `${stdout ?? ''}${stderr ?? ''}`
    if (/ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ETIMEDOUT|ENETUNREACH|network/i.test(output)) {
      giveUp(
        'The packages could not be downloaded: the package registry is not reachable. Check the network and start again.',
      )
    }
    giveUp(`The packages could not be installed:\n${output.trim()}`)
  }
}

// The first one has no window to draw, and takes half the processor time.
const BROWSERS = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** Where a Mac keeps them. */
const MAC_BROWSERS = ['Google Chrome', 'Chromium'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`)

/** The browser's path: from the setting RANVIK_CHROMIUM, else from PATH or a Mac's applications. */
export function findBrowser() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = BROWSERS.flatMap((name) => folders.map((folder) => join(folder, name)))
  return [process.env.RANVIK_CHROMIUM, ...onPath, ...MAC_BROWSERS].find((path) => {
    try {
      accessSync(path, constants.X_OK)
      return true
    } catch {
      return false
    }
  })
}

/** Other systems come with one. */
const hasChineseFont = () =>
  process.platform !== 'linux' ||
  Boolean(spawnSync('fc-list', [':lang=zh', 'family'], { encoding: 'utf8' }).stdout?.trim())

const hasDebianPackages = () => existsSync('/usr/bin/apt-get')
const INSTALL = ['install', '-y', '-qq', '--no-install-recommends']

/** Installs Debian's packages with what they can't do without, where this may, and speaks only of a failure. */
export function installPackages(title, packages) {
  if (process.getuid?.() !== 0 || !hasDebianPackages()) return
  console.log(`Installing ${title} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  for (const args of [
    ['update', '-qq'],
    [...INSTALL, ...packages],
  ]) {
    const { status, stdout, stderr } = spawnSync('apt-get', args, { env, encoding: 'utf8' })
    if (status !== 0) console.error(`${stdout ?? ''}${stderr ?? ''}`.trim())
  }
}

/** For whoever has to do it by hand. */
export const howToInstall = (packages) => `sudo apt-get install --no-install-recommends ${packages.join(' ')}`

const BROWSER_PACKAGES = ['chromium-headless-shell', 'fonts-noto-cjk', 'fonts-liberation', 'fontconfig']

/** The journeys need a browser that shows Chinese. Where this may not install them it says how. */
export function ensureBrowser() {
  const isThere = () => findBrowser() && hasChineseFont()
  if (isThere()) return
  installPackages('Chromium and a Chinese font', BROWSER_PACKAGES)
  if (isThere()) return
  const how = hasDebianPackages()
    ? howToInstall(BROWSER_PACKAGES)
    : 'Chrome on a Mac, Chromium and a Chinese font on Linux; RANVIK_CHROMIUM may name the browser'
  giveUp(
    `The browser tests run on Linux and macOS, and need a browser that shows Chinese. Install it and start again: ${how}`,
  )
}

/** What a build is made from, as one text that changes when any of it does. */
export function sourceState(paths) {
  const hash = createHash('sha256')
  const add = (path) => {
    const info = statSync(path)
    if (info.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name))
    else hash.update(`${path}:${info.size}:${info.mtimeMs}\n`)
  }
  for (const path of paths) if (existsSync(at(path))) add(at(path))
  return hash.digest('hex')
}

const BUILT_FROM = [
  'index.ts',
  'src',
  'assets',
  'public',
  'plugins',
  'app.config.ts',
  'package.json',
  'metro.config.js',
  'package-lock.json',
  'tsconfig.json',
]

/** The settings of the release builds that tests look at. Nobody answers at these addresses. */
export const TEST_RELEASE = {
  EXPO_PUBLIC_DEVELOPMENT: '0',
  RANVIK_API_BASE_URL: 'https://www.ranvik.example',
  RANVIK_RELEASE_FALLBACK_BASE_URL: 'https://www.ranvik-test.example',
  RANVIK_PRODUCTION_DOMAIN: 'ranvik.example',
  RANVIK_TEST_DOMAIN: 'ranvik-test.example',
  RANVIK_OPERATOR: JSON.stringify({
    company: '示例探路科技有限公司',
    address: '甘肃省敦煌市示例路 1 号',
    officer: '示例负责人',
    phone: '400-000-0000',
    email: 'privacy@ranvik.example',
    site: 'www.ranvik.example',
    chatSdkRules: 'https://www.ranvik.example/app/sdk/chat',
    pushSdkRules: 'https://www.ranvik.example/app/sdk/push',
  }),
}

const BUILDS = {
  web: { platform: 'web', development: true },
  'release-web': { platform: 'web', development: false },
  android: { platform: 'android', development: false },
}

/** What only later pages share is no part of the first one: `src/platform/asyncRequire.web.js` loads it with them. */
function waitWithSharedCode(page) {
  const html = readFileSync(page, 'utf8')
  writeFileSync(page, html.replace(/<script (?=src="[^"]*\/__common-)/, '<script type="later" '))
}

/** Exports the app into build/<name>, unless nothing has changed since the last time. */
export function buildApp(name) {
  const { platform, development } = BUILDS[name]
  const folder = `build/${name}`
  const stamp = at(`${folder}/.built-from`)
  const settings = development ? { EXPO_PUBLIC_DEVELOPMENT: '1' } : TEST_RELEASE
  const state = sourceState(BUILT_FROM) + JSON.stringify(settings)
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return at(folder)
  console.log(`Building the app (${name}) …`)
  const { status, stdout, stderr } = spawnSync(
    tool('expo'),
    ['export', '--platform', platform, '--output-dir', folder],
    {
      cwd: root,
      env: { ...withoutDeployment(), CI: '1', EXPO_NO_TELEMETRY: '1', ...settings },
      encoding: 'utf8',
      maxBuffer: Number.POSITIVE_INFINITY,
    },
  )
  if (status !== 0) giveUp(`${stdout ?? ''}${stderr ?? ''}\nThe build failed; the reason stands above.`)
  if (platform === 'web') waitWithSharedCode(at(`${folder}/index.html`))
  writeFileSync(stamp, state)
  return at(folder)
}
