import { byId, choice } from './controls'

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
    const headers = { 'content-type': 'application/json' }
    const answer = await fetch('/dev/results', {
      method: 'PUT',
      headers,
      body: JSON.stringify({ stage, release }),
    })
    results = await answer.json()
  })
  let results: Published[] = await fetch('/dev/results').then((answer) => answer.json())
  select.replaceChildren(...results.map(({ name, id }) => new Option(name, id)))
  const showChosen = () => show(results[select.selectedIndex]?.release ?? null)
  select.addEventListener('change', showChosen)
  showChosen()
}
