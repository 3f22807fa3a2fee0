const { copyFileSync, mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { withDangerousMod } = require('expo/config-plugins')

/** The licence texts come with the app, see scripts/licences.mjs; a browser finds them beside the page. */
module.exports = (config) =>
  withDangerousMod(config, [
    'android',
    (mod) => {
      const assets = join(mod.modRequest.platformProjectRoot, 'app/src/main/assets')
      mkdirSync(assets, { recursive: true })
      copyFileSync(join(mod.modRequest.projectRoot, 'public/licences.txt'), join(assets, 'licences.txt'))
      return mod
    },
  ])
