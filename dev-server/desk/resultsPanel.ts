import { byId, choice, tell } from './controls'
import type { Words } from './words'

export interface Published {
  id: string
  name: string
  release: string
}

const RELEASES: [value: string, label: Words][] = [
  ['waiting', ['未公布', 'Waiting']],
  ['locked', ['未公开', 'Locked']],
  ['preliminary', ['初步', 'First']],
  ['final', ['最终', 'Final']],
]

/** Publishes the results of a stage, or with null the total of the event. */
export const release = (stage: string | null, how: string): Promise<Response> =>
  tell('PUT', 'results', { stage, release: how })

let results: Published[] = []
let showRelease: (release: string | null) => void = () => {}

/** Gives out the demo event's results, stage by stage. */
export function resultsPanel(): void {
  const select = byId<HTMLSelectElement>('result')
  // The last one is the total of the event.
  const chosenStage = () => (select.selectedIndex === results.length - 1 ? null : select.value)
  showRelease = choice('release', RELEASES, (how) => void release(chosenStage(), how))
  select.addEventListener('change', showChosen)
  byId('penalise').addEventListener('click', () => {
    const user = byId<HTMLSelectElement>('crew').value
    void tell('POST', 'penalties', { stage: select.value, user, seconds: 60, reason: '发车区内未按指挥停车' })
  })
}

function showChosen(): void {
  const { selectedIndex } = byId<HTMLSelectElement>('result')
  showRelease(results[selectedIndex]?.release ?? null)
  // The total has no penalties of its own.
  byId<HTMLButtonElement>('penalise').disabled = selectedIndex === results.length - 1
}

/** What was chosen stays. */
function drawOptions(id: string, options: { id: string; name: string }[]): void {
  const select = byId<HTMLSelectElement>(id)
  const { value } = select
  select.replaceChildren(...options.map((option) => new Option(option.name, option.id)))
  if (options.some((option) => option.id === value)) select.value = value
}

/** What is out, and who can be penalised. */
export function drawResults(now: { results: Published[]; crews: { id: string; name: string }[] }): void {
  results = now.results
  drawOptions('result', results)
  drawOptions('crew', now.crews)
  showChosen()
}
