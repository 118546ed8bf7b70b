/*
 * Exercises the config system against an in-memory store and a sound system that merely records
 * gains. Each test seeds at most one settings row, initializes the system, changes options and
 * then compares three things: the settings in memory, the stored row and the gains. Failed or slow
 * storage is simulated by overriding single calls of the spied `get` and `put`, which otherwise
 * reach the store.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { GAME_SETTINGS_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { DEFAULT_PLAYER_SETTINGS } from '@engine/types/settings'
import { afterEach, expect, test, vi } from 'vitest'
import { QEVDeviceInputSystem } from '../input/device-input-system'
import { NORMAL_SETTINGS, QEVConfigSystem } from './config-system'

const VERSION = '__qevTextSpeedSettingVersion'
const CURRENT = { [VERSION]: 2, textSpeed: 50, autoModeTextSpeed: 50 }

/**
 * Passing the store of another setup makes two engines share it, like two tabs. The row is put
 * before the spies exist, so `put` counts only the writes of the config system.
 */
async function setUp(row?: Record<string, unknown>, store = new MemoryDataStore()) {
  if (row) await store.put(GAME_SETTINGS_TABLE, row, NORMAL_SETTINGS)
  const gains: Record<string, number> = {}
  const { engine } = createTestEngine({
    parts: {
      DataStoreSystem: () => store,
      ConfigSystem: (e) => new QEVConfigSystem(e),
      DeviceInputSystem: (e) => new QEVDeviceInputSystem(e),
      SoundSystem: () =>
        fake({
          setMasterVolume: (gain) => Object.assign(gains, { master: gain }),
          adjustAllVolumnByType: (type, gain) => Object.assign(gains, { [type]: gain }),
        }),
    },
  })
  const stored = async () => (await store.getAll(GAME_SETTINGS_TABLE))[0]
  const config = engine.getSubSystem(QEVEngineSubSystem.ConfigSystem)
  return { engine, store, config, gains, stored, get: vi.spyOn(store, 'get'), put: vi.spyOn(store, 'put') }
}

afterEach(() => vi.restoreAllMocks())

// Legacy speeds are intervals: 35 is half the neutral 70, one doubling, so 50 + 25 = 75, while 140
// is one halving, so 50 - 50 = 0. Version 1.5 is no integer and counts as legacy. The string '60'
// reads as 60 but differs from the number, so that row is written again. In the clean row 35 is
// already a setting and stays.
test.each([
  ['no row', undefined, [50, 50], 1],
  ['a legacy row', { textSpeed: 35 }, [75, 50], 1],
  ['a row of version 1.5', { [VERSION]: 1.5, textSpeed: 0, autoModeTextSpeed: 140 }, [100, 0], 1],
  ['speeds off the scale', { ...CURRENT, textSpeed: 33.5, autoModeTextSpeed: '60' }, [34, 60], 1],
  ['a clean row', { ...DEFAULT_PLAYER_SETTINGS, ...CURRENT, textSpeed: 35 }, [35, 50], 0],
])('loading %s', async (_, row, [textSpeed, autoModeTextSpeed], writes) => {
  const { config, stored, put } = await setUp(row)
  await config.initialize()
  const settings = { ...DEFAULT_PLAYER_SETTINGS, textSpeed, autoModeTextSpeed }
  expect(config.getAllSettings()).toEqual(settings)
  expect(await stored()).toEqual({ ...settings, [VERSION]: 2 })
  expect(put).toHaveBeenCalledTimes(writes)
})

test('the stored key bindings hold from the start', async () => {
  const [action = ''] = Object.values(BuiltinInputAction)
  const { engine } = await setUp({ ...CURRENT, userKeyBindings: { [action]: ['KeyJ'] } })
  // Loading the settings passes the stored bindings on to the input system, a real one here.
  await engine.initSubSystems()
  expect(engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).serializeUserBindings()).toEqual({
    [action]: ['KeyJ'],
  })
})

test('a change that cannot be stored is applied and announced, fails, and is stored with the next', async () => {
  const { config, gains, stored, put } = await setUp(CURRENT)
  await config.initialize()
  const heard: unknown[] = []
  config.on('update', { callback: (settings) => heard.push(settings.seVolume) })
  put.mockRejectedValueOnce(new Error('full'))

  const change = config.updateOptions({ masterVolume: 150, bgmVolume: -10, seVolume: 40, voiceVolume: NaN })
  // Checked before the promise is awaited, since `updateOptions` applies a change before its first
  // wait. Percentages become gains held between 0 and 1, `seVolume` drives both SE and BGS, and
  // NaN counts as 100.
  expect(gains).toEqual({ master: 1, BGM: 0, SE: 0.4, BGS: 0.4, VOCAL: 1 })
  expect(heard).toEqual([40])
  await expect(change).rejects.toThrow('full')

  await config.updateOptions({ textSpeed: 400, [VERSION]: 1, theme: 'dark' })
  // The failed write left `masterVolume` among the unstored options, so this one carries it, as
  // the 150 that was set. The version in the patch is dropped and the speed of 400 is limited to
  // 100.
  expect(await stored()).toMatchObject({ masterVolume: 150, textSpeed: 100, theme: 'dark', [VERSION]: 2 })
})

test('changes made during a write share the next one', async () => {
  const { config, stored, put } = await setUp(CURRENT)
  await config.initialize()
  let finishWrite = () => {}
  // Holds the first write open until `finishWrite` is called.
  put.mockReturnValueOnce(
    new Promise((resolve) => {
      finishWrite = resolve
    }),
  )
  const changes = []
  for (const volume of [10, 20, 30, 40]) {
    changes.push(config.updateOption('bgmVolume', volume))
    // Lets the first write get as far as `put`. Without this wait all four changes would join a
    // single write. As it is, 10 starts the first, and 20, 30 and 40 share the second.
    await yieldToEventLoop()
  }
  finishWrite()
  await Promise.all(changes)
  expect(put).toHaveBeenCalledTimes(2)
  expect(await stored()).toMatchObject({ bgmVolume: 40 })
})

test('settings that could not be read are never overwritten, and return under the changes of this run', async () => {
  muteConsole('error')
  const { config, gains, stored, get, put } = await setUp({ ...CURRENT, bgmVolume: 20, seVolume: 30 })
  // One failure for the read at start, one for the read that comes before the first write.
  get.mockRejectedValueOnce(new Error('locked')).mockRejectedValueOnce(new Error('locked'))
  await config.initialize()
  expect(gains.BGM).toBe(1)
  await expect(config.updateOption('seVolume', 70)).rejects.toThrow('locked')
  // A write reads the row first, so a failed read ends it before `put`. Otherwise the defaults in
  // memory would replace the stored volume of 20.
  expect(put).not.toHaveBeenCalled()

  await config.updateOption('skipMode', 'all')
  // The third read succeeds: 20 comes from the row, while the unstored 70 wins over the row's 30.
  expect(await stored()).toMatchObject({ bgmVolume: 20, seVolume: 70, skipMode: 'all' })
  expect(gains).toMatchObject({ BGM: 0.2, SE: 0.7 })
})

test('two tabs keep the settings that each has changed, and the later of two values', async () => {
  const { store, config, gains, stored } = await setUp(CURRENT)
  const other = await setUp(undefined, store)
  await Promise.all([config.initialize(), other.config.initialize()])
  await config.updateOptions({ bgmVolume: 10, seVolume: 10 })
  await other.config.updateOptions({ bgmVolume: 20, textSpeed: 80 })
  await config.updateOption('voiceVolume', 30)
  // Each write takes in the row before it puts its own. The second tab reads 10 and lays its
  // unstored 20 over it. The first tab's 10 is stored by then and no longer held as unstored, so
  // its last write picks up 20, and applies it to the sound as well.
  expect(await stored()).toMatchObject({ bgmVolume: 20, seVolume: 10, voiceVolume: 30, textSpeed: 80 })
  expect(gains.BGM).toBe(0.2)
})

test('a full store does not keep the game from starting, and a damaged row gives way to the next change', async () => {
  muteConsole('error')
  const { config, stored, get, put } = await setUp()
  put.mockRejectedValueOnce(new DOMException('full', 'QuotaExceededError'))
  // The number 7 is no record and is treated like a missing row, which makes the start attempt a
  // write. That write meets the full store, and its error is only logged.
  get.mockResolvedValueOnce(JSON.parse('7'))
  await config.initialize()
  expect(await stored()).toBeUndefined()
  await config.updateOption('bgmVolume', 40)
  expect(await stored()).toMatchObject({ bgmVolume: 40 })
})
