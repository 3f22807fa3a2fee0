// npm run native: checks the phone's side without a phone and without Android's SDK: what the generated project brings
// onto it, how drawings are read there, and the Kotlin code in modules/. Of that, what needs no phone is run; all of it is compiled against the sources
// of Android and of the packages that it is built on.
import { spawn } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import {
  ensurePackages,
  giveUp,
  howToInstall,
  installPackages,
  root,
  run,
  sourceState,
  temporaryFolder,
  tool,
} from './setup.mjs'

const MODULES = join(root, 'modules')
const PACKAGES = join(root, 'node_modules')
const KOTLIN = join(PACKAGES, 'kotlin-compiler')
/** Android's sources are the same for every checkout. */
const CACHE = join(process.env.XDG_CACHE_HOME ?? join(homedir(), '.cache'), 'ranvik')

/** Debian's package with the sources of Android 10; what came later is unknown to this check. */
const ANDROID = 'android-platform-frameworks-base'
const ANDROID_FOLDERS = ['core/java', 'location/java']

/** The parts of Expo and React Native that a module's interface is made of. */
const FRAMEWORK = [
  ['expo-modules-core/android/src/main/java', 'expo/modules/kotlin'],
  ['expo-modules-core/android/src/main/java', 'expo/modules/core'],
  ['expo-modules-core/android/src/main/java', 'expo/modules/interfaces/permissions'],
  ['expo-modules-core/android/src/withoutCompose', ''],
  ['react-native/ReactAndroid/src/main/java', 'com/facebook/react/bridge'],
]

/** Runs a command to its end; gives all that it said. */
function listenTo(command, args, options = {}) {
  return new Promise((finish) => {
    let output = ''
    const child = spawn(command, args, { cwd: root, ...options })
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    child.on('error', (error) => finish({ done: false, output: String(error) }))
    child.on('close', (code) => finish({ done: code === 0, output }))
  })
}

async function ensureJava() {
  const works = async () => (await listenTo('java', ['-version'])).done && (await listenTo('xz', ['--version'])).done
  if (await works()) return
  const packages = ['default-jdk-headless', 'xz-utils']
  installPackages('Java', packages)
  if (!(await works())) giveUp(`This check needs Java and xz: ${howToInstall(packages)}`)
}

/** Fetches Android's sources from wherever this machine has its Debian packages from, without touching its settings. */
async function ensureAndroidSources() {
  const folder = join(CACHE, ANDROID)
  if (existsSync(folder)) return folder
  console.log('Fetching the sources of Android (45 MB, only this time) …')
  const work = temporaryFolder('android')
  const targets = await listenTo('apt-get', [
    'indextargets',
    '--format',
    'deb-src $(REPO_URI) $(RELEASE) $(COMPONENT)',
    'Created-By: Packages',
  ])
  const sources = join(work, 'sources.list')
  writeFileSync(sources, `${[...new Set(targets.output.trim().split('\n'))].join('\n')}\n`)
  mkdirSync(join(work, 'lists/partial'), { recursive: true })
  const own = [`Dir::Etc::sourcelist=${sources}`, 'Dir::Etc::sourceparts=-', `Dir::State::lists=${work}/lists`]
  const apt = (...args) => listenTo('apt-get', [...own.flatMap((setting) => ['-o', setting]), ...args], { cwd: work })
  // Some of the machine's sources may have none of their own code; whether it worked shows in the next step.
  const update = await apt('update')
  const fetched = await apt('source', '--download-only', ANDROID)
  const archive = readdirSync(work).find((name) => name.includes('.orig.tar'))
  if (!fetched.done || !archive) giveUp(`Android's sources could not be fetched:\n${update.output}${fetched.output}`)

  mkdirSync(CACHE, { recursive: true })
  const unpacked = mkdtempSync(join(CACHE, 'unpacking-'))
  const tar = await listenTo('tar', ['-xf', join(work, archive), '-C', unpacked, ...ANDROID_FOLDERS])
  if (!tar.done) giveUp(`Android's sources could not be unpacked:\n${tar.output}`)
  // In one step, so that a run that is broken off leaves nothing half done behind.
  if (existsSync(folder)) rmSync(unpacked, { recursive: true })
  else renameSync(unpacked, folder)
  return folder
}

const kotlinFiles = (folder) =>
  readdirSync(folder, { recursive: true })
    .filter((name) => name.endsWith('.kt'))
    .map((name) => join(folder, name))

const compile = (memory, args) =>
  listenTo('bash', [join(KOTLIN, 'bin/kotlinc'), '-nowarn', ...args], {
    env: { ...process.env, JAVA_OPTS: `-Xmx${memory} -XX:+UseParallelGC -XX:TieredStopAtLevel=1` },
  })

/** Compiles the files that know nothing of Android with their tests, and runs these. */
async function runRules(work) {
  const files = kotlinFiles(MODULES).filter((file) => !/^import (android|expo)/m.test(readFileSync(file, 'utf8')))
  const libraries = ['kotlin-stdlib', 'kotlin-test'].map((name) => join(KOTLIN, `lib/${name}.jar`)).join(':')
  const classes = join(work, 'rules')
  const compiled = await compile('1g', ['-cp', libraries, '-d', classes, ...files])
  if (!compiled.done) return compiled
  return listenTo('java', ['-cp', `${classes}:${libraries}`, 'com.ranvik.device.TestsKt'])
}

/**
 * What the generated Android project does with the modules' settings, and a mistake: if the compiler doesn't find that
 * one, it can't be trusted with the others.
 */
function writeProbe(folder) {
  const classes = readdirSync(MODULES).flatMap(
    (name) => JSON.parse(readFileSync(join(MODULES, name, 'expo-module.config.json'), 'utf8')).android.modules,
  )
  mkdirSync(folder)
  writeFileSync(
    join(folder, 'Linked.kt'),
    `val linked = listOf<expo.modules.kotlin.modules.Module>(${classes.map((name) => `${name}()`).join(', ')})\n`,
  )
  writeFileSync(join(folder, 'Mistake.kt'), 'fun mistake(place: android.location.Location) = place.noSuchThing()\n')
}

/**
 * The sources of Android and Expo are given in part, so the compiler complains about them by the hundred. What it says
 * about the modules' own files is true all the same.
 */
async function compileModules(work, android) {
  const framework = join(work, 'framework')
  for (const [from, part] of FRAMEWORK) {
    cpSync(join(PACKAGES, from, part), join(framework, part), { recursive: true })
  }
  const probe = join(work, 'probe')
  writeProbe(probe)
  const own = readdirSync(MODULES).map((name) => join(MODULES, name, 'android/src/main/java'))
  const { output } = await compile('4g', [
    '-d',
    join(work, 'classes'),
    ...own,
    probe,
    framework,
    ...ANDROID_FOLDERS.map((folder) => join(android, folder)),
  ])
  // An error begins with its place; the line of code stands below it.
  const errors = output.split(/^(?=.+?:\d+:\d+: error: )/m).map((text) => ({
    text,
    file: resolve(root, text.split(/:\d+:\d+: /)[0]),
  }))
  const about = (place) => errors.filter(({ file }) => file.startsWith(place)).map(({ text }) => text)
  const found = [...about(MODULES), ...about(join(probe, 'Linked.kt'))]
  if (found.length > 0) return { done: false, output: found.join('') }
  const awake = about(join(probe, 'Mistake.kt')).some((error) => error.includes('noSuchThing'))
  return awake
    ? { done: true, output: '' }
    : { done: false, output: `The compiler did not work:\n${output.slice(-3000)}` }
}

ensurePackages()
const project = await run(tool('vitest'), ['run', 'scripts/androidProject.test.ts'])
if (!project) giveUp('The Android project: failed.')
const stamp = join(root, 'build/.native-checked')
const DRAWINGS = ['scripts/drawings.ts', 'src/platform/pictures', 'test/vectorPaths.ts']
const state = sourceState(['modules', 'scripts/native.mjs', 'package-lock.json', ...DRAWINGS])
if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) {
  console.log('The native modules have not changed since they were last checked.')
  process.exit(0)
}
await ensureJava()
const work = temporaryFolder('native')
if (!(await run(tool('tsx'), ['scripts/drawings.ts', join(work, 'drawings')]))) giveUp('Drawings: failed.')
const android = await ensureAndroidSources()
console.log('Checking the native modules (about a minute) …')
const [rules, modules] = await Promise.all([runRules(work), compileModules(work, android)])
console.log(`\n— Rules that need no phone\n${rules.output.trim()}`)
console.log(`\n— Modules against Android\n${modules.output.trim() || 'No errors.'}`)
if (!rules.done || !modules.done) giveUp('Native modules: failed.')
mkdirSync(join(root, 'build'), { recursive: true })
writeFileSync(stamp, state)
