import { fetchCurrentStageRoadbook } from '@/events/roadbook/roadbookApi'
import { devServer } from './devServer'

/** A stage's roadbook as the app downloads it. */
export function demoRoadbook(stage: 1 | 2 | 3 | 4) {
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId('user-linyuan') as never).access_token
  return fetchCurrentStageRoadbook(token, 'event-yadan', `stage-yadan-${stage}`)
}
