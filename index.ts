import 'expo-router/entry'

// A browser fetches the code of a screen when it is opened. Those of the first page come with the app itself, or
// every start would wait for one after the other.
import './src/app/_layout'
import './src/app/index'
import './src/app/(tabs)/_layout'
import './src/app/(tabs)/discover'
