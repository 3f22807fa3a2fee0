// node scripts/build.mjs NAME: makes one of the builds that tests look at, unless it is there and up to date.
import { buildApp } from './setup.mjs'

buildApp(process.argv[2])
