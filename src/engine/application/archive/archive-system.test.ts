import { createDeferred } from '@engine/base/deferred'
import { createDevice, launchGame, SAVED_SCRIPT } from '@engine/testing/rigs/saving-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { LOAD_COUNT_VARIABLE } from '@engine/types/variables'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { qevEncrypt } from '../datastore/record-encryption'

afterEach(() => vi.useRealTimers())

describe.each(['browser', 'desktop'] as const)('on a %s host', (host) => {
  test('a new launch restores the moment at which the save was asked for', async () => {
    const device = createDevice(host)
    const first = await launchGame(device)
    const sword = { damage: 3 }
    first.variables.setValue('hands', [sword, sword])
    first.history.recordBranchChoice('gate', 1)
    const saving = first.archive.save(1)
    sword.damage = 99
    first.history.recordBranchChoice('gate', 0)
    await saving

    const { archive, variables, history, onLoad } = await launchGame(device)
    expect(await archive.restoreArchiveData(2)).toBeNull()
    expect(await archive.restoreArchiveData(1)).toMatchObject({
      cursorIndex: 3,
      snapshotBase64Image: 'data:image/png;base64,thumbnail',
    })
    expect(onLoad).toHaveBeenCalledWith(SAVED_SCRIPT, { speaker: 'Mio', text: 'Good night.' })
    expect(variables.getSnapshot()).toMatchObject({ hands: [{ damage: 3 }, { damage: 3 }], [LOAD_COUNT_VARIABLE]: 1 })
    expect(history.getHisotryChoiceData('gate')).toBe(1)
  })

  test('overwriting keeps the title and the place in the list', async () => {
    vi.useFakeTimers({ now: 1000 })
    const { archive } = await launchGame(createDevice(host))
    const first = await archive.save(3, { title: 'Harbour' })
    await archive.save(5, undefined, true)
    vi.setSystemTime(2000)
    await archive.save(4)
    const second = await archive.save(3)
    expect(second).toMatchObject({ createdTime: 1000, modifiedTime: 2000, userParams: { title: 'Harbour' } })
    expect(second.uuid).not.toBe(first.uuid)
    expect((await archive.getAllArchives()).map(({ id }) => id)).toEqual(host === 'browser' ? [-1, 4, 3] : [4, 3])
    expect([await archive.hasArchive(-1), await archive.hasArchive(5)]).toEqual([true, false])
  })

  test('a move swaps with a save and vacates for an empty slot', async () => {
    const { archive, events } = await launchGame(createDevice(host))
    await archive.save(1, 'a')
    await archive.save(2, 'b')
    events.length = 0
    const moves = [
      [1, 2],
      [1, 5],
      [1, 2],
      [2, 2],
      [2, -1],
      [2, 1.5],
    ] as const
    const answers = await Promise.all(moves.map(([from, to]) => archive.moveArchiveData(from, to)))
    expect(answers).toEqual([true, true, false, false, false, false])
    expect(events).toEqual(['saved 1', 'saved 2', 'deleted 1', 'saved 5'])
    const slots = (await archive.getAllArchives(false)).map(({ id, userParams }) => `${id}${userParams}`)
    expect(slots.sort()).toEqual(['2a', '5b'])
  })
})

test('a list of many saves is read one save at a time', async () => {
  const device = createDevice('browser')
  const { archive } = await launchGame(device)
  for (const id of [1, 2, 3]) await archive.save(id)
  const read = vi.spyOn(device.datastore, 'get')
  const reads = await archive.summarizeArchives(({ id, createdTime }) => ({
    id,
    createdTime,
    n: read.mock.calls.length,
  }))
  expect(reads.map(({ n }) => n).sort()).toEqual([1, 2, 3])
})

test('operations behind a slow save take effect in the order of their calls', async () => {
  const { engine, archive, thumbnail, events } = await launchGame(createDevice('browser'))
  vi.spyOn(engine, 'reloadFromArchive').mockResolvedValue(true)
  thumbnail.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 10, 'data:slow')))
  const [, , loaded] = await Promise.all([
    archive.save(1, 'first'),
    // Fails before its turn, which must not let the load overtake the first save.
    archive.save(1, () => 'cannot be copied').catch(() => {}),
    archive.load(1),
    archive.clearAllArchiveData(),
    archive.save(2),
  ])
  expect(loaded?.userParams).toBe('first')
  expect((await archive.getAllArchives()).map(({ id }) => id)).toEqual([2])
  expect(events).toEqual(['saved 1', 'loaded 1', 'saved 2'])
})

test('clearing waits for a slow load, also when a later load has ended', async () => {
  const { engine, archive } = await launchGame(createDevice('browser'))
  vi.spyOn(engine, 'reloadFromArchive').mockResolvedValue(true)
  await archive.save(1, 'kept')
  const store = engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  const read = store.get.bind(store)
  vi.spyOn(store, 'get').mockImplementationOnce(async (table, id) => {
    await new Promise((resolve) => setTimeout(resolve, 10))
    return read(table, id)
  })
  const [slow] = await Promise.all([archive.load(1), archive.load(2), archive.clearAllArchiveData()])
  expect(slow?.userParams).toBe('kept')
})

test('a load that finds nothing or is overtaken announces nothing', async () => {
  const { engine, archive, events } = await launchGame(createDevice('browser'))
  vi.spyOn(engine, 'reloadFromArchive').mockResolvedValue(false)
  expect(await archive.quickLoadOutcome()).toEqual({ status: 'missing' })
  await archive.quickSave()
  expect(await archive.quickLoadOutcome()).toEqual({ status: 'superseded' })
  expect(events).toEqual(['saved -1'])
})

test('a save does without its thumbnail, but not without its engine', async () => {
  const { engine, archive, thumbnail } = await launchGame(createDevice('browser'))
  thumbnail.mockRejectedValueOnce(new Error('no canvas'))
  expect(await archive.save(1)).toMatchObject({ snapshotBase64Image: '' })
  const saving = archive.save(2)
  engine.destroy()
  await expect(saving).rejects.toThrow('system has been destroyed')
  expect(await archive.hasArchive(2)).toBe(false)
})

describe('save files', () => {
  async function setUp() {
    const device = createDevice('desktop')
    return { ...(await launchGame(device)), fileSystem: device.fileSystem, files: device.fileSystem.files }
  }

  test('a damaged file is not listed, and is kept aside when its slot is used again', async () => {
    const { archive, files } = await setUp()
    files.set('data/saves/7.save', qevEncrypt({ ...(await archive.captureArchiveData()), id: 8 }))
    files.set('data/saves/9.save', 'damaged')
    expect(await archive.getAllArchives()).toEqual([])
    await archive.save(9)
    expect(await archive.getAllArchives()).toMatchObject([{ id: 9 }])
    await archive.clearAllArchiveData()
    expect([...files]).toEqual([[expect.stringContaining('9.save.corrupted-'), 'damaged']])
  })

  test("a copy of another slot's file is not listed, and is kept aside when its slot is used", async () => {
    const { archive, files } = await setUp()
    await archive.save(8, 'eight')
    const copied = files.get('data/saves/8.save') ?? ''
    files.set('data/saves/1.save', copied)
    expect(await archive.save(1)).not.toHaveProperty('userParams')
    expect((await archive.getAllArchives()).map(({ id }) => id).sort()).toEqual([1, 8])
    expect([...files]).toContainEqual([expect.stringContaining('1.save.corrupted-'), copied])
  })

  test('a save can be moved to a slot whose file is damaged, which is kept aside', async () => {
    const { archive, files } = await setUp()
    await archive.save(1, 'moved')
    files.set('data/saves/9.save', 'damaged')
    expect(await archive.moveArchiveData(1, 9)).toBe(true)
    expect(await archive.getAllArchives()).toMatchObject([{ id: 9, userParams: 'moved' }])
    expect([...files]).toContainEqual([expect.stringContaining('9.save.corrupted-'), 'damaged'])
  })

  test('a file that merely could not be read is not overwritten', async () => {
    const { archive, fileSystem } = await setUp()
    await archive.save(1, 'kept')
    vi.spyOn(fileSystem, 'readFile').mockRejectedValueOnce(new Error('busy'))
    await expect(archive.save(1, 'new')).rejects.toThrow('busy')
    expect(await archive.getArchive(1)).toMatchObject({ userParams: 'kept' })
  })

  test('a swap that fails halfway puts both saves back', async () => {
    const { archive, fileSystem } = await setUp()
    const saves = [await archive.save(1, 'a'), await archive.save(2, 'b')]
    vi.spyOn(fileSystem, 'writeFileAtomic')
      .mockImplementationOnce((path, text) => fileSystem.writeFile(path, text))
      .mockRejectedValueOnce(new Error('disk full'))
    await expect(archive.moveArchiveData(1, 2)).rejects.toThrow('disk full')
    expect(await archive.getAllArchives(false)).toEqual(saves)
  })

  test('a game closed at any moment of a swap finds both saves at its next start', async () => {
    for (let steps = 0, isDone = false; !isDone; steps++) {
      const device = createDevice('desktop')
      const { archive } = await launchGame(device)
      await archive.save(1, 'a')
      await archive.save(2, 'b')
      let stepsLeft = steps
      const closed = createDeferred()
      // Nothing runs in a closed game, so the change after the last one never answers.
      const unlessClosed = async (change: () => Promise<void>) => {
        if (stepsLeft-- > 0) return change()
        closed.resolve()
        return new Promise<void>(() => {})
      }
      const { writeFile, deleteFile } = device.fileSystem
      device.fileSystem.writeFile = (...args) => unlessClosed(() => writeFile.apply(device.fileSystem, args))
      device.fileSystem.deleteFile = (...args) => unlessClosed(() => deleteFile.apply(device.fileSystem, args))
      isDone = await Promise.race([archive.moveArchiveData(1, 2), closed.promise.then(() => false)])
      Object.assign(device.fileSystem, { writeFile, deleteFile })

      const { archive: restarted } = await launchGame(device)
      const slots = (await restarted.getAllArchives(false)).map(({ id, userParams }) => `${id}${userParams}`)
      expect([
        ['1a', '2b'],
        ['1b', '2a'],
      ]).toContainEqual(slots.sort())
      expect(device.fileSystem.files.size).toBe(2)
    }
  })

  test.each(['"../profile/demo/shared"', '1.5', '1e21'])('the slot id %s reaches no file', async (json) => {
    const { archive, files } = await setUp()
    const id: number = JSON.parse(json)
    for (const attempt of [archive.save(id), archive.getArchive(id), archive.deleteArchiveData(id)]) {
      await expect(attempt).rejects.toThrow('Invalid archive slot id')
    }
    expect(files.size).toBe(0)
  })
})

test('a picture that never comes holds up neither its save nor the load after it', async () => {
  vi.useFakeTimers()
  const { engine, archive, thumbnail } = await launchGame(createDevice('browser'))
  vi.spyOn(engine, 'reloadFromArchive').mockResolvedValue(true)
  thumbnail.mockReturnValue(new Promise(() => {}))
  const done = Promise.all([archive.save(1), archive.load(1)])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await done).toMatchObject([{ snapshotBase64Image: '' }, { id: 1 }])
})

test('a save asked for while a load still reads its record is not made of the game that the load replaces', async () => {
  const device = createDevice('browser')
  const { engine, archive, variables } = await launchGame(device)
  await archive.save(1)
  vi.spyOn(engine, 'reloadFromArchive').mockImplementation(async () => {
    variables.setValue('game', 'loaded')
    return true
  })
  variables.setValue('game', 'replaced')
  const read = createDeferred()
  const get = device.datastore.get.bind(device.datastore)
  vi.spyOn(device.datastore, 'get').mockImplementationOnce((table, key) => read.promise.then(() => get(table, key)))
  const [, saving] = [archive.load(1), archive.save(2)]
  read.resolve()
  expect((await saving).variableSystemDatas.game).toBe('loaded')
})

test('a save made inside a performance segment holds the values from before the segment', async () => {
  const { engine, archive, variables } = await launchGame(createDevice('browser'))
  variables.setValue('gold', 5)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  scripting.getActivePerformanceVariableSnapshot = () => ({ gold: 1 })
  expect((await archive.save(1)).variableSystemDatas.gold).toBe(1)
})

test.each(['browser', 'desktop'] as const)('an idle page on a %s keeps what another one has unlocked', async (host) => {
  const device = createDevice(host)
  async function open() {
    const game = await launchGame(device)
    for (const name of ['seen', 'dropped']) game.variables.setPersistence(name, 'shared')
    await game.archive.loadSharedProfile()
    return game
  }
  const playing = await open()
  playing.variables.setValue('endings', 0)
  playing.variables.setValue('dropped', true)
  await playing.archive.flushSharedProfile()
  const idle = await open()
  playing.variables.setValue('endings', 1)
  playing.variables.deleteValue('dropped')
  await playing.archive.flushSharedProfile()
  idle.variables.setValue('seen', true)
  await idle.archive.flushSharedProfile()
  await playing.archive.flushSharedProfile()

  const { variables } = await open()
  expect(['endings', 'seen', 'dropped'].map((name) => variables.getValue(name))).toEqual([1, true, undefined])
})
