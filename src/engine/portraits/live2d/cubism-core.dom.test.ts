/*
 * Sends `load` and `error` events to the script tag by hand, with a stubbed global as the Core.
 * The loader adds the tag and its listeners before it returns its promise, so an event can follow
 * the call at once.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ensureLive2DCubismCore } from './cubism-core'

const scripts = () => [...document.querySelectorAll('script')]
const finish = (outcome: string) => scripts()[0]?.dispatchEvent(new Event(outcome))

afterEach(() => document.head.replaceChildren())

test('requests share one load, another address waits for nobody, and a registered Core serves every address', async () => {
  await expect(ensureLive2DCubismCore(' ')).rejects.toThrow('当前工程没有配置 Live2D Cubism Core')
  const loads = [ensureLive2DCubismCore('core.js'), ensureLive2DCubismCore('core.js')]
  await expect(ensureLive2DCubismCore('other.js')).rejects.toThrow('另一个 Live2D Cubism Core 正在加载')
  vi.stubGlobal('Live2DCubismCore', {})
  // The stub must stand first, because the `load` handler looks for the global immediately.
  finish('load')
  await Promise.all([...loads, ensureLive2DCubismCore('other.js')])
  expect(scripts()).toHaveLength(1)
})

test.each([
  ['error', '无法加载 Live2D Cubism Core'],
  ['load', 'Cubism Core 已加载，但没有注册 Live2DCubismCore'],
])('a script that ends in "%s" without a Core fails, and can be tried again', async (outcome, message) => {
  // Repeating `core.js` shows that a failure clears the pending load.
  for (const address of ['core.js', 'core.js', 'other.js']) {
    const load = ensureLive2DCubismCore(address)
    finish(outcome)
    await expect(load).rejects.toThrow(message)
    expect(scripts()).toEqual([])
  }
})
