/*
 * Measures three services that extensions use: reads from a database table, the placement of a
 * character on the stage, and the list of save slots. Each test sets up its own engine or stage.
 * Tables are judged by time, the other two by spies that count how often the engine's own objects
 * are read.
 */
import { createPlayerScopedDatabaseFactory } from '@engine/extension-host/database/database-factory'
import { readProjectDatabase } from '@engine/extension-host/database/project-database'
import { createEngineArchiveSlotStore } from '@engine/extension-host/services/archive-slots'
import { createCharacterPlacementAPI } from '@engine/extension-host/services/use-stage-placement'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { mount } from '@engine/testing/rigs/mount'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { QEVObjectType } from '@engine/types/kinds'
import { Texture } from 'pixi.js'
import { createElement } from 'react'
import { expect, test, vi } from 'vitest'
import type { CharacterPlacementAPI } from '../src/sdk/api/placement'
import { elapsedMs, median, report } from './figures'

const ROUNDS = 9
const LABEL_COUNT = 8
const FRAMES = 60
const SAVE_COUNT = 30

/** Every tenth row has been changed by the game. */
async function openTable(size: number) {
  const { engine } = await launchGame(createDevice('browser'))
  // Ids and ranks both follow the index, so the tests know which row answers a query.
  const documents = Array.from({ length: size }, (_, rank) => ({ id: `row-${rank}`, rank, tags: ['old', 'rare'] }))
  const database = readProjectDatabase({ bindings: { bench: { rows: 'rows' } }, collections: { rows: { documents } } })
  const dataDependencies = { rows: { contract: 'bench.rows', version: '1', access: 'runtime-write' as const } }
  const factory = createPlayerScopedDatabaseFactory(database, (id) => ({ id, dataDependencies }), engine)
  const table = factory('bench').collection('rows')
  // A table of 100 rows gets ten updates, at ranks 0, 10 and so on up to 90. They are awaited one
  // by one, so all are done before the table is returned.
  for (let rank = 0; rank < size; rank += 10) await table.updateOne({ rank }, { $push: { tags: 'seen' } })
  return table
}

/**
 * Calls run one after another and are timed as a block: 5,000 calls in 10 ms give 0.002 ms each.
 * The median of nine such rounds keeps a single slow round out of the figure.
 */
async function msPerAwaitedCall(calls: number, work: (index: number) => Promise<unknown>): Promise<number> {
  const runAll = async () => {
    for (let index = 0; index < calls; index++) await work(index)
  }
  const samples: number[] = []
  for (let round = 0; round < ROUNDS; round++) samples.push((await elapsedMs(runAll)) / calls)
  return median(samples)
}

test('reading a table of 100 and of 10,000 rows', async () => {
  const small = await openTable(100)
  const large = await openTable(10_000)
  const smallMs = await msPerAwaitedCall(5000, (index) => small.getById(`row-${index % 100}`))
  // 7 and 10,000 share no factor, so the 5,000 calls ask for 5,000 different rows from all over
  // the table. The small table is gone through 50 times instead.
  const largeMs = await msPerAwaitedCall(5000, (index) => large.getById(`row-${(index * 7) % 10_000}`))
  report('tables: getById, 10,000 rows over 100', 'x', largeMs / smallMs)

  // Ranks 9990 to 9999 match, which makes ten rows at the very end of the table.
  const findTen = () => large.find({ rank: { $gte: 9990 } })
  report('tables: find 10 of 10,000 rows', 'ms', await msPerAwaitedCall(20, findTen))
  expect(await findTen()).toHaveLength(10)
  // Rank 9990 is a multiple of ten, so this row must show the tag that was pushed after the table
  // was made.
  expect(await large.getById('row-9990')).toMatchObject({ tags: ['old', 'rare', 'seen'] })
})

function Label({ useStagePlacement }: CharacterPlacementAPI) {
  return createElement('p', null, useStagePlacement('mio')?.transform.tx)
}

test('labels on a character that stands and then walks', async () => {
  const { engine, characters, ticker } = createTestStage()
  const sprite = new QEVSprite('mio', QEVObjectType.Character, Texture.WHITE)
  await characters.addSprite(sprite, false)
  const placements = createCharacterPlacementAPI(engine)
  const view = mount(Array.from({ length: LABEL_COUNT }, (_, key) => createElement(Label, { key, ...placements })))
  const reads = vi.spyOn(characters, 'getSprite')

  // Moves the sprite, steps the stage's ticker and then waits for a browser frame, so that work
  // the labels put off until that frame is counted too. 480 reads over 60 frames and 8 labels make
  // 1 read per label and frame.
  async function readsPerFrame(beforeFrame: () => unknown): Promise<number> {
    reads.mockClear()
    for (let frame = 0; frame < FRAMES; frame++) {
      beforeFrame()
      ticker.step()
      await new Promise(requestAnimationFrame)
    }
    return reads.mock.calls.length / FRAMES / LABEL_COUNT
  }

  const start = view.find('p').textContent
  report('labels: per label and frame, walking', 'reads', await readsPerFrame(() => sprite.x++))
  report('labels: per label and frame, at rest', 'reads', await readsPerFrame(() => {}))
  // The text must have changed. Labels that never followed the character would also need few
  // reads, and the figure would look good for the wrong reason.
  expect(view.find('p').textContent).not.toBe(start)
})

test('one save with the slot list open', async () => {
  const { engine, archive } = await launchGame(createDevice('browser'))
  // Fills slots 1 to 29, so that the measured save is the thirtieth.
  for (let slot = 1; slot < SAVE_COUNT; slot++) await archive.save(slot)
  const store = createEngineArchiveSlotStore(engine)
  // Resolves at the store's first notification. The spies are set only afterwards, so earlier
  // reads stay out of the figures.
  await new Promise<void>((resolve) => store.subscribe(resolve))
  const reads = vi.spyOn(archive, 'getArchive')
  const listings = vi.spyOn(archive, 'getAllArchives')

  await archive.save(SAVE_COUNT)
  // The list has to show the new save before the counts are taken, or the reads that refresh it
  // could be missed.
  await expect.poll(store.getSnapshot).toHaveLength(SAVE_COUNT)
  report('saves: saves read after one save', 'reads', reads.mock.calls.length)
  report('saves: listings after one save', 'listings', listings.mock.calls.length)
})
