import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine } from '@engine/testing/test-engine'
import type { ArchiveRecord } from '@engine/types/archive'
import type { OPNode } from '@engine/types/operation'
import type { ScriptingSystemApi, ScriptRunOptions } from '@engine/types/scripting'
import type { UIObject } from '@engine/types/ui'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { getEngineRootElement } from '../input/root-element'

afterEach(() => history.replaceState(null, '', '/'))

function runningScript(onRun: (cursor?: number, options?: ScriptRunOptions) => void) {
  const api: ScriptingSystemApi = fake({
    clearNodes: () => api,
    run: async (cursor, options) => {
      onRun(cursor, options)
      return true
    },
  })
  return () => api
}

test('an unknown sub-system number is refused', () => {
  const { engine } = createTestEngine()
  expect(() => Reflect.apply(engine.getSubSystem, engine, [-1])).toThrow('Invalid system type: -1')
})

test('a destroy during initialisation stops it before the next sub-system', async () => {
  const later = vi.fn()
  const { engine } = createTestEngine({
    parts: {
      SoundSystem: (owner) => fake({ initialize: async () => owner.destroy() }),
      ContentReadSystem: () => fake({ initialize: later }),
    },
  })
  await expect(engine.whenReady()).rejects.toThrow('init aborted')
  expect(later).not.toHaveBeenCalled()
})

test('an engine whose holder is not in the page does not pass for ready', async () => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {})
  onTestFinished(() => alert.mockRestore())
  const { engine } = createTestEngine({ holderSelector: '#nowhere' })
  await expect(engine.whenReady()).rejects.toThrow('Unable to initialize game view.')
  expect(alert).toHaveBeenCalledOnce()
})

test('teardown outlives failing steps, tells once, and gives back what the page has only once', async () => {
  const steps: string[] = []
  const { engine } = createTestEngine({
    parts: {
      SceneSystem: () => fake({ destroy: () => JSON.parse('broken') }),
      DataStoreSystem: () => fake({ destroy: () => steps.push('store') }),
    },
  })
  await engine.whenReady()
  await engine.start()
  expect(Reflect.get(globalThis, 'qev')).toBe(engine)
  engine.onDestroy(() => JSON.parse('broken'))
  engine.on('destroyed', () => steps.push('destroyed'))
  engine.destroy()
  engine.destroy()
  engine.onDestroy(() => steps.push('late'))
  expect(steps).toEqual(['store', 'destroyed', 'store', 'late'])
  expect('qev' in globalThis).toBe(false)
  expect(getEngineRootElement()).toBeNull()
})

test('a preview engine leaves the page alone', async () => {
  document.title = 'The game'
  history.replaceState(null, '', '/?archiveID=3')
  const { engine } = createTestEngine({ preview: true })
  await engine.whenReady()
  await engine.start()
  expect([document.title, location.search, 'qev' in globalThis, getEngineRootElement()]).toEqual([
    'The game',
    '?archiveID=3',
    false,
    null,
  ])
})

test('an address without flags stays as the embedding page wrote it', async () => {
  history.replaceState(null, '', '/?title=My%20game')
  await createTestEngine().engine.whenReady()
  expect(location.search).toBe('?title=My%20game')
})

test('a save named in the address is resumed as a restore, and the flag is gone', async () => {
  history.replaceState(null, '', '/?archiveID=-1&keep=1')
  const onRun = vi.fn()
  const { engine } = createTestEngine({
    parts: {
      ScriptingSystem: runningScript(onRun),
      ArchiveSystem: () => fake({ restoreArchiveData: async (id) => fake<ArchiveRecord>({ id, cursorIndex: 7 }) }),
    },
  })
  let restored: ArchiveRecord | null = null
  await engine.whenReady((archive) => {
    restored = archive
  })
  await engine.run(
    Array.from({ length: 8 }, () => fake<OPNode>({})),
    7,
  )
  expect(restored).toHaveProperty('id', -1)
  expect(onRun).toHaveBeenCalledWith(7, expect.objectContaining({ seekPurpose: 'archive-restore' }))
  expect(location.search).toBe('?keep=1')
})

test('a named save that fails half applied fails the start', async () => {
  history.replaceState(null, '', '/?archiveID=3')
  async function restoreArchiveData(_id: number, beforeApplying?: () => void): Promise<never> {
    beforeApplying?.()
    throw new Error('half applied')
  }
  const { engine } = createTestEngine({ parts: { ArchiveSystem: () => fake({ restoreArchiveData }) } })
  await expect(engine.whenReady()).rejects.toThrow('half applied')
})

test.each([
  ['', ['logo', 'title', 'script']],
  ['?restartFromMenu', ['title', 'script']],
])('the opening screens come before the script (%s)', async (search, expected) => {
  history.replaceState(null, '', `/${search}`)
  const shown: string[] = []
  const { engine } = createTestEngine({
    parts: {
      ScriptingSystem: runningScript(() => shown.push('script')),
      UISystem: () =>
        fake({
          openStageUI: async (ui, { stageResolver }) => {
            shown.push(ui.id)
            stageResolver()
          },
        }),
    },
  })
  await engine.whenReady(undefined, fake<UIObject>({ id: 'logo' }), fake<UIObject>({ id: 'title' }))
  await engine.run([])
  expect(shown).toEqual(expected)
})
