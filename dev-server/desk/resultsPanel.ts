import { byId, choice, tell } from './controls'

interface Published {
  id: string
  name: string
  release: string
}

const RELEASES: [value: string, label: string][] = [
  ['waiting', '未公布'],
  ['locked', '未公开'],
  ['preliminary', '初步'],
  ['final', '最终'],
]

/** Gives out the demo event's results, stage by stage. */
export async function resultsPanel(): Promise<void> {
  const select = byId<HTMLSelectElement>('result')
  const show = choice('release', RELEASES, async (release) => {
    const { id } = results[select.selectedIndex] ?? {}
    // The last one is the total of the event.
    const stage = select.selectedIndex === results.length - 1 ? null : id
    results = await (await tell('PUT', 'results', { stage, release })).json()
  })
  let results: Published[] = await fetch('/dev/results').then((answer) => answer.json())
  select.replaceChildren(...results.map(({ name, id }) => new Option(name, id)))
  const showChosen = () => {
    show(results[select.selectedIndex]?.release ?? null)
    // The total has no penalties of its own.
    byId<HTMLButtonElement>('penalise').disabled = select.selectedIndex === results.length - 1
  }
  select.addEventListener('change', showChosen)
  showChosen()
  byId('penalise').addEventListener('click', () => {
    const user = byId<HTMLSelectElement>('crew').value
    void tell('POST', 'penalties', { stage: select.value, user, seconds: 60, reason: '发车区内未按指挥停车' })
  })
}

/** Who can be penalised; the chosen one stays. */
export function drawCrews(crews: { id: string; name: string }[]): void {
  const select = byId<HTMLSelectElement>('crew')
  const { value } = select
  select.replaceChildren(...crews.map(({ id, name }) => new Option(name, id)))
  if (crews.some(({ id }) => id === value)) select.value = value
}
