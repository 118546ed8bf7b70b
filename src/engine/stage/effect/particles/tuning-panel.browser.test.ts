/*
 * Works the real tuning panel through the page, as a user would, and checks what reaches the
 * effect's options and particles. The helpers find controls by their visible label, so a changed
 * label breaks these tests. The clipboard and the alert are replaced, so export, import and
 * refusal run without the browser's own dialogs.
 */
import { QEVEngineDebugSystem } from '@engine/application/debug/debug-system'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { Texture } from 'pixi.js'
import { expect, test, vi } from 'vitest'
import { ParticleObjectsEffect } from './particle-objects-effect'

/**
 * `authored` is the very record given to the effect, so a test can tell whether tuning has leaked
 * into it.
 */
async function setUp() {
  const { engine } = createTestEngine({ parts: { EngineDebugSystem: (owner) => new QEVEngineDebugSystem(owner) } })
  const authored = resolveParticleEffectOptions('LIGHT_SNOW')
  const effect = new ParticleObjectsEffect(engine, { id: 'snow', texture: Texture.WHITE, options: authored })
  await engine.getSubSystem(QEVEngineSubSystem.EngineDebugSystem).open()
  return { effect, authored }
}

const withText = (selector: string, text: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].find(({ textContent }) => textContent === text)

/**
 * Takes the first field beside the label, which for the gravity point is its x. Undefined when no
 * such label is on the page.
 */
const fieldOf = (label: string) =>
  withText('.tp-lblv_l', label)?.parentElement?.querySelector<HTMLInputElement | HTMLSelectElement>('input, select')

function enter(label: string, value: string): void {
  const field = fieldOf(label)
  if (!field) throw new Error(`No control is labelled ${label}.`)
  field.value = value
  // Setting `value` from a script fires no event, so the panel would not notice the change.
  field.dispatchEvent(new Event('change'))
}

const press = (title: string) => withText('button', title)?.click()

test("controls change the running snow, never the chapter's record, and go with the effect", async () => {
  const { effect, authored } = await setUp()
  // A live control has to leave the population alone, while a rebuild would put another particle
  // in first place.
  const [flake] = effect.particleObjects
  enter('风力-X', '40')
  enter('重力-X-Y', '3')
  expect([effect.options.wind.force_x, effect.options.gravity.x, effect.particleObjects[0]]).toEqual([40, 3, flake])
  enter('粒子数量', '12')
  enter('粒子最小深度', '80')
  // The maximum is lifted to the new minimum, so each depth is drawn between 80 and 80.
  expect(effect.particleObjects.map(({ z }) => z)).toEqual(Array(12).fill(80))
  expect(authored).toEqual(resolveParticleEffectOptions('LIGHT_SNOW'))

  effect.dispose()
  expect(fieldOf('风力-X')).toBeUndefined()
})

test('a preset replaces the options, and the controls then tune the new ones', async () => {
  const { effect } = await setUp()
  enter('预设特效', '萤火虫')
  await expect.poll(() => fieldOf('粒子数量')?.value).toBe('100')
  expect([effect.options, fieldOf('预设特效')?.value]).toEqual([resolveParticleEffectOptions('FIREFLY'), '萤火虫'])
  // Reaches the effect only if the controls were built again for the preset's record.
  enter('粒子数量', '7')
  expect(effect.particleObjects).toHaveLength(7)
})

test('exported options come back, imported ones are completed and bounded, and other text is refused', async () => {
  const { effect, authored } = await setUp()
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {})
  // Stands for the clipboard's content, so what the export writes is what the next import reads.
  let clipboard = ''
  vi.spyOn(navigator.clipboard, 'readText').mockImplementation(async () => clipboard)
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (text) => {
    clipboard = text
  })
  press('导出到剪贴板')
  press('随机特效')
  // Without this check the import below could pass without having done anything.
  expect(effect.options.gravity).not.toEqual(authored.gravity)
  press('从剪贴板导入')
  await expect.poll(() => effect.options).toEqual(authored)

  clipboard = '{ "count": 2.5, "depth_min": -4, "wind": null }'
  press('从剪贴板导入')
  // 2.5 is rounded to 3, -4 is raised to 0.5, and the null wind and the absent fields end up as
  // authored.
  await expect.poll(() => effect.options).toEqual({ ...authored, count: 3, depth_min: 0.5 })
  clipboard = 'snow'
  press('从剪贴板导入')
  // Exactly one alert in the whole test, so neither of the earlier imports was refused.
  await expect.poll(() => alert.mock.calls).toEqual([['无效的JSON格式']])
})
