import type { ComponentProps } from 'react'
import { LoadFailed } from './LoadFailed'
import { Loading } from './Loading'

interface NotLoadedProps extends ComponentProps<typeof LoadFailed> {
  /** While it is on its way. */
  waiting?: string
}

/** In place of what isn't there yet: that it is on its way, or why it didn't load. */
export const NotLoaded = ({ waiting, ...loaded }: NotLoadedProps) =>
  loaded.error ? <LoadFailed {...loaded} /> : <Loading text={waiting} />
