/*
 * Drives the debug bridge against a story game from the testing rig, comparing the events and
 * index it reports with the line at which the story waits. The bridge is built before play begins,
 * so it follows the cursor from the first operation. Most jumps are started without being awaited;
 * polling the waiting line tells when the engine has arrived.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { choice, count, createStoryGame, line } from '@engine/testing/rigs/story-game'
import { expect, test } from 'vitest'
import { DebugBridge } from './debug-bridge'

async function open() {
  const game = createStoryGame()
  // As top-level indexes, a is 0, b is 1, the choice is 2, c is 3 and d is 4.
  const nodes = [line('a'), line('b'), choice('way', [count('left')], [count('right')]), line('c'), line('d')]
  const bridge = new DebugBridge(game.engine, nodes)
  await game.play(nodes)
  return { ...game, bridge }
}

test('it follows a seek and a reload, though a listener fails', async () => {
  muteConsole('error')
  const { bridge, waitsAt } = await open()
  const heard: string[] = []
  // The failing listener is registered first, so the one after it is heard only if the error is
  // contained.
  bridge.on('seekStart', () => {
    throw new Error('broken')
  })
  bridge.on('seekStart', ({ targetOpIndex }) => heard.push(`to ${targetOpIndex}`))
  bridge.on('seekEnd', ({ opIndex }) => heard.push(`at ${opIndex}`))
  bridge.on('reloadStart', ({ reason }) => heard.push(reason))

  expect(bridge.seek(1)).toBe(true)
  await expect.poll(waitsAt).toBe('b')
  expect(bridge.getCurrentOpIndex()).toBe(1)
  void bridge.reload(0)
  // Read before the engine has arrived: a reload publishes its target synchronously.
  expect(bridge.getCurrentOpIndex()).toBe(0)
  await expect.poll(waitsAt).toBe('a')
  expect(heard).toEqual(['to 1', 'at 1', 'reload'])
})

test('a reload takes the decisions it is given', async () => {
  const { bridge, waitsAt } = await open()
  // Index 4 lies beyond the choice, so the jump has to pass it with option 1, the right branch.
  void bridge.applyDecisionsAndReload(4, { way: 1 })
  await expect.poll(waitsAt).toBe('d')
  expect(bridge.getHistoryChoices()).toEqual({ way: 1 })
})

test('it knows of a return to the first operation, by a load and by a restart', async () => {
  const { bridge, waitsAt, advance, engine, scripting, save } = await open()
  engine.setPreviewOptions({ isPreview: true })
  const opening = await save()
  const returns = [() => void bridge.restoreArchive(opening), () => void scripting.restart()]
  for (const goBack of returns) {
    expect([await advance(), bridge.getCurrentOpIndex()]).toEqual(['b', 1])
    goBack()
    await expect.poll(waitsAt).toBe('a')
    expect(bridge.getCurrentOpIndex()).toBe(0)
  }
})

test('of a jump back and one forward right after it, the later wins', async () => {
  const { bridge, waitsAt, advance } = await open()
  await advance()
  void bridge.reload(0)
  // The script refuses to seek while the reload to 0 is under way, so a second reload has to
  // overtake the first.
  expect(bridge.seek(1)).toBe(false)
  void bridge.reload(1)
  await expect.poll(waitsAt).toBe('b')
})

test('a variable that it sets holds at the next jump and after a restart', async () => {
  const { bridge, variables, waitsAt, engine, scripting } = await open()
  engine.setPreviewOptions({ isPreview: true })
  variables.setPersistence('visits', 'session')
  for (const name of ['gold', 'visits']) bridge.setVariable(name, 5)
  void bridge.reload(1)
  await expect.poll(waitsAt).toBe('b')
  void scripting.restart()
  await expect.poll(waitsAt).toBe('a')
  expect([variables.getValue('gold'), variables.getValue('visits')]).toEqual([5, 5])
})

test('the settling of a performance segment is no seek to its listeners', async () => {
  const { bridge, scripting } = await open()
  const heard: unknown[] = []
  bridge.on('seekStart', (event) => heard.push(event))
  bridge.on('seekEnd', (event) => heard.push(event))
  await scripting.runPerformanceTerminalState(async () => {})
  expect(heard).toEqual([])
})

test('once disposed it neither follows nor drives the engine', async () => {
  const warnings = muteConsole('warn')
  const { bridge, variables, advance } = await open()
  bridge.dispose()
  bridge.setVariable('gold', 1)
  // The undefined value shows that the write after disposal never reached the variable store.
  expect([bridge.seek(3), bridge.getVariables(), variables.getValue('gold')]).toEqual([false, {}, undefined])
  expect(warnings).toHaveBeenCalledWith('[debug-bridge] seek() 在 dispose 后被调用,no-op')
  await expect(bridge.captureArchive()).rejects.toThrow('调试引擎已关闭')
  // The story moves on to b, while the index stays at the last one the bridge heard of.
  expect([await advance(), bridge.getCurrentOpIndex()]).toEqual(['b', 0])
})
