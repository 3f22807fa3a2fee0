import { captureState } from '../track/captureState'
import { ingestionRuntime as runtime } from '../track/ingestionRuntime'
import { pendingCounters } from './pendingJourney'

/** Pages count what is parked by the store. */
export const syncPendingCounters = (): void => captureState.setState(pendingCounters(runtime.pendingJourneys))
