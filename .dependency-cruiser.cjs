// Who may import whom: app → screens → stores → rules, and stores → server calls and platform.

const area = '^src/(accounts|events|capture|execution|results|stage|explore|discover|messaging|stories|tools|support)/'
const screens = '\\.tsx$'
const tests = '\\.test\\.tsx?$'

/** @type {import('dependency-cruiser').IConfiguration} */
module.exports = {
  forbidden: [
    {
      name: 'no-cycles',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } },
    },
    {
      name: 'routes-are-the-top',
      comment: 'A route file renders a screen; nothing imports it.',
      severity: 'error',
      from: { path: '^src' },
      to: { path: '^src/app/' },
    },
    {
      name: 'stores-know-no-screens',
      comment: 'Stores, server calls and rules stand below the screens.',
      severity: 'error',
      from: { path: '^src/.*\\.ts$', pathNot: [tests, '^src/(ui|frame/tabs)/'] },
      to: { path: `^src/.*${screens}`, dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'platform-is-the-ground',
      comment: 'The modules for the device know nothing of the app.',
      severity: 'error',
      from: { path: '^src/platform/', pathNot: tests },
      to: { path: '^src/', pathNot: '^src/platform/' },
    },
    {
      name: 'device-packages-only-in-platform',
      comment: 'Only src/platform/ talks to the device.',
      severity: 'error',
      from: { path: '^src/', pathNot: ['^src/platform/', tests] },
      to: { path: 'node_modules/expo-(?!router|status-bar)' },
    },
    {
      name: 'kits-serve-every-area',
      comment: 'The kits know of the areas no more than who is signed in.',
      severity: 'error',
      from: { path: '^src/ui/', pathNot: tests },
      to: { path: area, pathNot: '^src/accounts/session/' },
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
