import { uuid } from '@engine/base/uuid'
import { createTestEngine } from '@engine/testing/test-engine'
import { PLAY_DAYS_VARIABLE, PLAY_TIME_VARIABLE, SystemVariableReadOnlyError } from '@engine/types/variables'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { QEVVariableSystem } from './variable-system'

function start(declare?: (variables: QEVVariableSystem) => void, gameId = uuid()) {
  const variables = new QEVVariableSystem(createTestEngine({ config: { gameId } }).engine)
  onTestFinished(() => variables.destroy())
  declare?.(variables)
  variables.initialize()
  const changes: unknown[][] = []
  variables.onChange(({ key, oldValue, newValue }) => changes.push([key, oldValue, newValue]))
  return { variables, changes }
}

afterEach(() => {
  vi.useRealTimers()
  sessionStorage.clear()
})

test('a load replaces the slot scope, fills in defaults and leaves the other scopes alone', async () => {
  const { variables } = start((declared) => {
    declared.registerAlias('coins', 'gold')
    declared.setPersistenceDefault('bag', [])
    declared.setPersistence('ending', 'shared')
    declared.setPersistence('hint', 'session')
  })
  for (const name of ['gold', 'bag', 'ending', 'hint', 'stray']) variables.setValue(name, 'live')
  await variables.onLoadSlot({ gold: 5, coins: 1, ending: 'saved', hint: 'saved', ['__proto__']: 7 })
  expect(variables.getSnapshot()).toMatchObject({ gold: 5, bag: [], ending: 'live', hint: 'live' })
  expect(Object.keys(await variables.onSaveSlot()).sort()).toEqual(['__proto__', 'bag', 'gold', '存档读取次数'])
})

test('without a profile, shared variables travel in the slots', async () => {
  const { variables } = start((declared) => declared.setPersistence('ending', 'shared'))
  variables.setSharedPersistenceFallbackToSlot(true)
  variables.setValue('ending', 1)
  const saved = await variables.onSaveSlot()
  variables.setValue('ending', 2)
  await variables.onLoadSlot(saved)
  expect(variables.getValue('ending')).toBe(1)
})

test('a save during a performance segment holds the slot variables of its start', async () => {
  const { variables } = start()
  variables.setValue('steps', 1)
  const performanceSnapshot = variables.capturePerformanceSlotSnapshot()
  variables.setValue('steps', 2)
  variables.setValue('late', true)
  expect(await variables.onSaveSlot({ performanceSnapshot })).toEqual({ steps: 1, 存档读取次数: 0 })
})

test('a temporary session is undone without defaults', async () => {
  const { variables } = start((declared) => declared.setPersistenceDefault('late', 0))
  variables.setValue('steps', 1)
  const before = await variables.onSaveSlot()
  variables.setValue('steps', 2)
  variables.setValue('late', 1)
  await variables.restoreSlotSnapshotForTemporarySession(before)
  expect(await variables.onSaveSlot()).toEqual(before)
})

test('a profile entry waits, unchanged, for its declaration', async () => {
  const { variables } = start()
  await variables.onLoadShared({ 'shell.unlocked': ['cg1'], retired: 1 })
  expect(variables.getValue('shell.unlocked')).toBeUndefined()
  variables.setPersistence('shell.unlocked', 'shared')
  expect(variables.getValue('shell.unlocked')).toEqual(['cg1'])
  expect(await variables.onSaveShared()).toMatchObject({ 'shell.unlocked': ['cg1'], retired: 1 })
})

test('a launch-reset variable outlasts loads, replays and a reload under a new name, but not the launch', async () => {
  const gameId = uuid()
  const first = start((declared) => declared.setLaunchResetDefault('visits', 0), gameId).variables
  first.setValue('visits', 3)
  await first.onLoadSlot({ visits: 9 })
  expect(first.setValueFromRestoreReplay('visits', 8)).toBe(false)
  expect(first.getValue('visits')).toBe(3)

  const renamed = (declared: QEVVariableSystem) => {
    declared.registerAlias('visits', 'calls')
    declared.setLaunchResetDefault('calls', 0)
  }
  expect(start(renamed, gameId).variables.getSessionSnapshot()).toEqual({ calls: 3 })
  expect(start(renamed, gameId).variables.getValue('calls')).toBe(3)
  sessionStorage.clear()
  expect(start(renamed, gameId).variables.getValue('calls')).toBe(0)
})

test('nobody holds the stored object of a session variable', () => {
  const { variables } = start((declared) => {
    declared.setPersistence('seen', 'session')
    declared.setSessionDefault('seen', [])
  })
  const spoil = (value: unknown) => Array.isArray(value) && value.push('spoilt')
  variables.onChange(({ newValue }) => spoil(newValue))
  const written = ['a']
  variables.setValue('seen', written)
  spoil(written)
  spoil(variables.getValue('seen'))
  expect(variables.getValue('seen')).toEqual(['a'])
  variables.resetSessionValues()
  expect([variables.getValue('seen'), variables.getSessionSnapshot()]).toEqual([[], {}])
})

test('a variable renamed and renamed back keeps its value under every name', () => {
  const { variables } = start()
  variables.setValue('old', 1)
  variables.registerAlias('oldest', 'old')
  variables.registerAlias('old', 'new')
  variables.registerAlias('new', 'old')
  expect(['oldest', 'old', 'new'].map((name) => variables.resolveName(name))).toEqual(['old', 'old', 'old'])
  expect(variables.getValue('new')).toBe(1)
})

test('a seek publishes each net change once, when the outermost batch ends', () => {
  const { variables, changes } = start((declared) => declared.setValue('a', 1))
  variables.beginSeekNotificationBatch()
  variables.beginSeekNotificationBatch()
  variables.setValue('a', 2)
  variables.setValue('b', 5)
  variables.setValue('a', 1)
  variables.endSeekNotificationBatch()
  expect(changes).toEqual([])
  variables.endSeekNotificationBatch()
  expect(changes).toEqual([
    ['a', 1, 1],
    ['b', undefined, 5],
  ])
})

test('a load publishes nothing stale, and a throwing listener stops nobody', async () => {
  const { variables, changes } = start((declared) =>
    declared.onChange(({ key }) => {
      if (key === 'a') declared.setValue('b', 'from a listener')
      throw new Error('broken listener')
    }),
  )
  await variables.onLoadSlot({ a: 1, b: 2 })
  expect(changes.filter(([key]) => key === 'b')).toEqual([['b', 2, 'from a listener']])
})

test('only the engine writes the play time, once a second until it is destroyed', () => {
  vi.useFakeTimers()
  const { variables } = start((declared) => declared.registerAlias('time', PLAY_TIME_VARIABLE))
  expect(() => variables.setValue('time', 1)).toThrow(SystemVariableReadOnlyError)
  expect(() => variables.deleteValue(PLAY_TIME_VARIABLE)).toThrow(SystemVariableReadOnlyError)
  variables.setSystemValue(PLAY_TIME_VARIABLE, 86_398)
  vi.advanceTimersByTime(2000)
  variables.destroy()
  vi.advanceTimersByTime(2000)
  expect(variables.getSystemSnapshot()).toMatchObject({ [PLAY_TIME_VARIABLE]: 86_400, [PLAY_DAYS_VARIABLE]: 1 })
})
