/*
 * Checks the order in which steps of downloads begin, with requests that stay open until the test
 * answers them. Steps are queued through `inTurn`, and `begun` records their names as they start.
 * The queue and its counters belong to the module and outlive a test, so whatever a test began it
 * must also answer, or the next one finds places taken.
 */
import { expect, test } from 'vitest'
import { askedDownload, type Download, hurry, inTurn, ownDownload, whileAsked } from './downloadOrder'

/**
 * Lets the chain of promises run out that leads from the end of one step to the start of the next.
 */
const settled = () => new Promise(setImmediate)

/** Requests that are answered when the test says so. */
function network() {
  const begun: string[] = []
  const answers = new Map<string, () => void>()
  const request = (order: Download, name: string) =>
    inTurn(order, () => {
      begun.push(name)
      return new Promise<void>((answer) => answers.set(name, answer))
    })
  const answer = async (...names: string[]) => {
    // A second answer to the same name does nothing, so `answer(...begun)` can be repeated with
    // the whole list.
    for (const name of names) answers.get(name)?.()
    await settled()
  }
  return { begun, request, answer }
}

test('what is asked for passes what comes by itself, and nothing else begins until it is there', async () => {
  const { begun, request, answer } = network()
  const old = ownDownload(true)
  for (const name of ['old 1', 'old 2', 'old 3']) void request(old, name)
  await settled()
  expect(begun).toEqual(['old 1'])

  const wanted = whileAsked(async () => {
    await request(askedDownload(), 'wanted 1')
    await request(askedDownload(), 'wanted 2')
  })
  await answer('old 1')
  await answer('wanted 1')
  expect(begun).toEqual(['old 1', 'wanted 1', 'wanted 2'])
  await answer('wanted 2')
  await wanted
  expect(begun.slice(3)).toEqual(['old 2'])
  await answer('old 2')
  await answer('old 3')
})

test('what is on its way already goes on when somebody asks for it', async () => {
  const { begun, request, answer } = network()
  const old = ownDownload(true)
  for (const name of ['old 1', 'old 2', 'old 3']) void request(old, name)
  await whileAsked(async () => {
    // Changes the download in place, so the steps already waiting get six places instead of one.
    hurry(old)
    await settled()
    expect(begun).toEqual(['old 1', 'old 2', 'old 3'])
    await answer(...begun)
  })
})

test('what was asked for last goes first: its stage starts now, the other one tomorrow', async () => {
  const { begun, request, answer } = network()
  const [tomorrow, now] = [askedDownload(), askedDownload()]
  const names = (name: string) => Array.from({ length: 8 }, (_, place) => `${name} ${place}`)
  for (const name of names('tomorrow')) void request(tomorrow, name)
  await settled()
  for (const name of names('now')) void request(now, name)
  await answer(...begun)
  // Six of tomorrow's steps had the places; the six that come free go to the later wish.
  expect(begun.slice(6)).toEqual(names('now').slice(0, 6))
  await answer(...begun)
  expect(begun.slice(12)).toEqual([...names('now').slice(6), ...names('tomorrow').slice(6)])
  await answer(...begun)
})
