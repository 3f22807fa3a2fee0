// Who may import whom: app → screens → stores → rules, and stores → server calls and platform.

// The floors of the house, from the top down. Each room may use those below it, none above.
const FLOORS = [
  'app',
  'frame',
  'discover',
  'messaging',
  'tools',
  'support',
  'explore',
  'stage',
  'results',
  'stories',
  'execution',
  'events',
  'accounts',
  'capture',
  'consent',
  'ui',
  'session',
  'server',
  'platform',
]
/**
 * A string and not a RegExp, because stores-know-no-screens joins it behind `^src/.*`; the doubled
 * backslash leaves one for the pattern, so the dot is literal. The `$` keeps the two endings
 * apart: src/stage/Map.tsx matches, src/stage/map.ts doesn't. Whatever ends in .tsx counts as a
 * screen there, a .test.tsx file too.
 */
const screens = '\\.tsx$'
/**
 * The optional x covers both endings: a.test.ts and a.test.tsx match, a.tsx doesn't. As `pathNot`
 * of a rule's `from` it exempts tests, so that one may import from a higher floor or a device
 * package. In nothing-ships-tests it stands in `to` as well, where it bars the rest of src/ from
 * importing a test.
 */
const tests = '\\.test\\.tsx?$'

/** @type {import('dependency-cruiser').IConfiguration} */
module.exports = {
  forbidden: [
    {
      name: 'no-cycles',
      severity: 'error',
      from: {},
      to: { circular: true },
    },
    ...FLOORS.slice(1).map((room, above) => ({
      name: `${room}-knows-only-what-is-below`,
      severity: 'error',
      from: { path: `^src/${room}/`, pathNot: tests },
      to: { path: `^src/(${FLOORS.slice(0, above + 1).join('|')})/` },
    })),
    {
      name: 'routes-stand-alone',
      comment: 'A route file renders a screen; nothing imports it, except to fetch a page ahead of time.',
      severity: 'error',
      from: { path: '^src/app/' },
      to: { path: '^src/app/', dynamic: false },
    },
    {
      name: 'stores-know-no-screens',
      comment: 'Stores, server calls and rules stand below the screens.',
      severity: 'error',
      from: { path: '^src/.*\\.ts$', pathNot: [tests, '^src/(ui|frame/tabs)/'] },
      to: { path: `^src/.*${screens}`, dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'device-packages-only-in-platform',
      comment: 'Only src/platform/ talks to the device.',
      severity: 'error',
      from: { path: '^src/', pathNot: ['^src/platform/', tests] },
      to: { path: 'node_modules/expo-(?!router|status-bar)' },
    },
    {
      name: 'local-server-stands-alone',
      comment: 'It checks the app against the wire format and must not repeat its mistakes.',
      severity: 'error',
      from: { path: '^dev-server/', pathNot: tests },
      to: { path: '^src/' },
    },
    {
      name: 'nothing-ships-tests',
      severity: 'error',
      from: { path: '^src/', pathNot: tests },
      to: { path: ['^(test|e2e|dev-server|bench)/', tests] },
    },
  ],
  options: {
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
    enhancedResolveOptions: { extensions: ['.ts', '.tsx', '.mts', '.js', '.json'] },
  },
}
