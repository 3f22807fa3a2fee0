/*
 * Generates a throwaway Android project from copies of the app's sources and holds it against the
 * lists in androidContents.mjs. The hook before the tests fills the folder, runs the generator and
 * collects the linked packages in `modules`, which the tests on manifests and libraries read.
 * Regular expressions pull names out of manifests and build files, so no Gradle build is needed.
 * The last test generates into the same folder again and compares the files before and after.
 */
import { execFileSync } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readFileSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { version } from '../package.json'
import { COMPONENTS, LIBRARIES, PERMISSIONS } from './androidContents.mjs'
import { root, TEST_RELEASE, tool } from './setup.mjs'

// The Android project as a release has it. What the packages' own manifests and build files add is read from these.

const project = mkdtempSync(join(tmpdir(), 'ranvik-android-'))
/**
 * Later entries win: the test release's values replace those of the shell.
 */
const env = { ...process.env, ...TEST_RELEASE, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' }
/**
 * Standard input is closed, so a program cannot wait for an answer. A failing program throws,
 * which fails the hook or the test that called it.
 */
const run = (program: string, ...args: string[]) =>
  execFileSync(tool(program), args, { cwd: project, env, encoding: 'utf8', stdio: ['ignore', 'pipe', 'pipe'] })
const generate = (...options: string[]) => run('expo', 'prebuild', '--platform', 'android', '--no-install', ...options)
const read = (...path: string[]) => readFileSync(join(...path), 'utf8')
const generated = (path: string) => read(project, 'android', path)
const MANIFEST = 'app/src/main/AndroidManifest.xml'

/**
 * The part of the autolinking output that is read here. With a publication, `repository` is
 * resolved from the folder above sourceDir.
 */
interface Module {
  name: string
  sourceDir: string
  publication?: { groupId: string; artifactId: string; version: string; repository: string }
}

/** The Android halves of the packages; Gradle builds those without a publication. */
let modules: Module[] = []

// The order matters: the config and its plugins need the sources and the link to node_modules
// before generate() runs, and linking is asked in that same folder.
beforeAll(() => {
  const sources = ['app.config.ts', 'assets', 'modules', 'package.json', 'plugins', 'public', 'tsconfig.json']
  for (const name of sources) cpSync(join(root, name), join(project, name), { recursive: true })
  symlinkSync(join(root, 'node_modules'), join(project, 'node_modules'))
  generate()
  const linked = (what: string) => JSON.parse(run('expo-modules-autolinking', what, '--platform', 'android', '--json'))
  const expo = linked('resolve')
  const patterns: string[] = expo.configuration?.buildFromSource ?? []
  // A pattern must fit the whole name: 'expo-camera' does not catch 'expo-camera-x'. A module that
  // fits loses its publication below, so librariesOf reads its build.gradle instead.
  const isBuilt = ({ name }: Module) => patterns.some((pattern) => name.match(`^${pattern}$`))
  const own: Module[] = expo.modules.flatMap(({ projects }: { projects?: Module[] }) => projects ?? [])
  const others = Object.entries<{ platforms: { android: Module } }>(linked('react-native-config').dependencies)
  modules = [
    ...own.map((module) => (isBuilt(module) ? { ...module, publication: undefined } : module)),
    ...others.map(([, { platforms }]) => platforms.android),
  ]
})

/**
 * `name` is the part after the last dot, `element` the text of the opening tag with its
 * attributes.
 */
interface Declared {
  name: string
  element: string
}

/** What all manifests declare together, without what the app's own takes out. */
function declared(tags: string): Declared[] {
  // A package may have no manifest of its own; without the filter, reading it would throw.
  const manifests = modules.map(({ sourceDir }) => join(sourceDir, 'src/main/AndroidManifest.xml')).filter(existsSync)
  // [^>]* also runs over line breaks, so attributes may stand on several lines.
  // 'android.permission.CAMERA' becomes 'CAMERA'.
  const all = [generated(MANIFEST), ...manifests.map((path) => read(path))]
    .flatMap((manifest) => [...manifest.matchAll(new RegExp(`<(?:${tags})\\s[^>]*android:name="([^"]+)"[^>]*>`, 'g'))])
    .map(([element, name = '']) => ({ name: name.split('.').at(-1) ?? '', element }))
  // One element marked for removal takes out every entry of that short name, itself included,
  // whichever manifest it came from.
  const removed = all.filter(({ element }) => element.includes('tools:node="remove"')).map(({ name }) => name)
  return all.filter(({ name }) => !removed.includes(name))
}
/**
 * Packages often declare the same name, hence the set. toEqual minds the order, so the keys in
 * androidContents.mjs must stay sorted.
 */
const namesOf = (all: Declared[]) => [...new Set(all.map(({ name }) => name))].sort()

test('each permission has a reason', () => {
  // Fails both ways: for a permission without a reason, and for a reason whose permission is gone.
  expect(namesOf(declared('uses-permission'))).toEqual(Object.keys(PERMISSIONS))
})

test('each component has a reason, and other apps reach the window alone', () => {
  const components = declared('activity|service|receiver|provider')
  expect(namesOf(components)).toEqual(Object.keys(COMPONENTS))
  expect(namesOf(components.filter(({ element }) => element.includes('exported="true"')))).toEqual(['MainActivity'])
})

/**
 * Keeps group and artifact and drops the version: implementation("a.b:c:1.0") gives 'a.b:c'. Lines
 * such as implementation project(':x') don't match, as no quote follows directly.
 */
const fromBuildFile = (text: string) =>
  [...text.matchAll(/^\s*(?:api|implementation)[ (]+["']([\w.-]+:[\w.-]+)/gm)].map(([, id]) => id)

/** What Gradle fetches for a module: as its publication says, or its build file. */
function librariesOf({ sourceDir, publication }: Module) {
  if (!publication) return fromBuildFile(read(sourceDir, 'build.gradle'))
  const { groupId, artifactId, version, repository } = publication
  // The folders of a Maven repository: group 'a.b' becomes a/b, then artifact and version.
  const folder = join(sourceDir, '..', repository, ...groupId.split('.'), artifactId, version)
  const { variants } = JSON.parse(read(folder, `${artifactId}-${version}.module`))
  // Variants can repeat a library; that does no harm, since the names are only looked up in lists.
  return variants.flatMap(({ dependencies = [] }) =>
    dependencies.map(({ group, module }: { group: string; module: string }) => `${group}:${module}`),
  )
}

/** React Native's own libraries, by the names that its build file has for them. */
function librariesOfReactNative() {
  const folder = join(root, 'node_modules/react-native')
  const names = read(folder, 'gradle/libs.versions.toml').matchAll(/^([\w-]+) = \{ module = "([^"]+)"/gm)
  // Gradle turns the hyphens of a catalogue name into dots: 'androidx-appcompat' is used as
  // libs.androidx.appcompat.
  const ids = new Map([...names].map(([, name = '', id]) => [name.replaceAll('-', '.'), id]))
  return [...read(folder, 'ReactAndroid/build.gradle.kts').matchAll(/^\s*api\(libs\.(.+)\)/gm)].map(
    ([, name = '']) => ids.get(name) ?? name,
  )
}

test('each library has a reason and a licence', () => {
  const found: string[] = [
    ...modules.flatMap(librariesOf),
    ...librariesOfReactNative(),
    ...fromBuildFile(generated('app/build.gradle')),
  ]
  const listed = LIBRARIES.flatMap(({ libraries }) => Object.keys(libraries))
  // The dot and the colon end a name: 'androidx.compose' covers 'androidx.compose.ui:ui', but
  // 'androidx.core' does not cover 'androidx.coretest:x'.
  const isIn = (id: string, name: string) => id === name || id.startsWith(`${name}.`) || id.startsWith(`${name}:`)
  // First what is found but not listed, then what is listed but no longer found.
  expect(found.filter((id) => !listed.some((name) => isIn(id, name)))).toEqual([])
  expect(listed.filter((name) => !found.some((id) => isIn(id, name)))).toEqual([])
  // Gradle leaves its scanner out by this.
  expect(generated('gradle.properties')).toContain('expo.camera.barcode-scanner-enabled=false')

  const licences = generated('app/src/main/assets/licences.txt')
  const packages = Object.keys(JSON.parse(read(root, 'package.json')).dependencies)
  // The line break keeps 'expo' from passing because of a line that ends in 'expo-camera'.
  const unnamed = [...packages, ...listed].filter((name) => !licences.includes(`${name}\n`))
  expect(unnamed, 'run node scripts/licences.mjs').toEqual([])
  // The name of a licence is not its text.
  expect(licences).not.toMatch(/^Licence: (?!https:)/m)
})

test('the project follows the app: its window, its schemes, its key', () => {
  const manifest = generated(MANIFEST)
  expect(manifest).toContain('android:usesCleartextTraffic="true"')
  expect(manifest).toContain('android:enableOnBackInvokedCallback="false"')
  // A remote that goes to sleep, or larger type, must not throw the driver out of the roadbook.
  expect(manifest).toMatch(/configChanges="[^"]*\bnavigation\|fontScale\b/)
  for (const scheme of ['ranvik', 'amapuri', 'baidumap', 'qqmap']) {
    expect(manifest).toContain(`android:scheme="${scheme}"`)
  }
  const gradle = generated('app/build.gradle')
  // Takes the text after "release {" inside buildTypes, since signingConfigs may have a block of
  // that name too. The next check stops at the first closing brace, so the signing line must come
  // before it.
  const [, release] = gradle.split(/\n {4}buildTypes \{[\s\S]*?\n {8}release \{/)
  expect(release).toMatch(/^[^}]*signingConfig signingConfigs\.release/)
  expect(gradle).toMatch(/packageRelease[\s\S]*throw new GradleException\("A release is signed with a key of your own/)
  expect(gradle).toMatch(/applicationId 'com\.ranvik\.mobile'[\s\S]*versionCode \d+/)
  expect(gradle).toContain(`versionName "${version}"`)
})

test('generated over itself it stays as it is', () => {
  // Reads anew on each call; a plugin that adds its lines twice shows up as a difference.
  const files = () => [MANIFEST, 'app/build.gradle', 'gradle.properties'].map(generated)
  const before = files()
  generate('--no-clean')
  expect(files()).toEqual(before)
})
