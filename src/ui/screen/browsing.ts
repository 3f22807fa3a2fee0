import { createContext } from 'react'

/** The app is looked at without consent: whoever is signed in on this phone stays unknown. The frame says so. */
export const Browsing = createContext(false)
