/*
 * Mounts the speaker portrait component in a real browser and judges it by a single pixel. The
 * frame fixture provides solid red and blue pictures as assets, so the colour read back through
 * the screenshot provider tells which portrait is drawn, and a mixture tells that a fade is
 * running. Tests hold back an asset with `assets.delay`, show portraits in turn, and then either
 * poll for what comes later or compare at once where the change has to be immediate.
 */
import { getScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { sleep } from '@engine/base/signals'
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { dialoguePortraitPreloadKey } from '@engine/portraits/portrait-keys'
import { preparePortrait } from '@engine/portraits/prepared-portraits'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { paint } from '@engine/testing/probes/pictures'
import { mount } from '@engine/testing/rigs/mount'
import { createTestEngine } from '@engine/testing/test-engine'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { OTHERS_FACE_MS } from '@engine/ui/components/speaker-portrait/face-change'
import { AlphaFilter, Container, Sprite, Texture } from 'pixi.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DialogueDynamicSpeakerPortrait } from './dialogue-dynamic-speaker-portrait'

const RED = [255, 0, 0, 255]
const BLUE = [0, 0, 255, 255]
const NOTHING = [0, 0, 0, 0]

/**
 * The colour serves as option id, asset path and expression alike, so it has to be one of those
 * that `createFrame` provides.
 */
function layered(color: string, transitionMs?: number): DialogueSpeakerPortrait {
  const layers = [{ id: 'body', defaultOptionId: color, options: [{ id: color, assetPath: color }] }]
  const differential = normalizeDifferentialPortrait({ id: 'ann', width: 8, height: 8, layers })
  return { uri: '', expression: color, differential, transitionMs }
}

function createFrame() {
  const { engine, assets } = createTestEngine()
  for (const color of ['red', 'blue']) {
    const picture = paint(8, 8, (pen) => Object.assign(pen, { fillStyle: color }).fillRect(0, 0, 8, 8))
    assets.provide(color, Texture.from(picture))
  }
  const { host, draw } = mount(null)
  host.style.cssText = 'position:relative;width:16px;height:16px'
  const show = (portrait: DialogueSpeakerPortrait, active = true) =>
    draw(
      <DialogueDynamicSpeakerPortrait
        application={engine}
        portrait={portrait}
        appearance={{ objectFit: 'cover' }}
        active={active}
        fallback="still"
      />,
    )
  /** As a save's thumbnail would get it. */
  function pixel(): number[] {
    // Without a canvas or a provider for it the result is an empty array, which equals none of the
    // colours, so a poll goes on waiting.
    const canvas = host.querySelector('canvas')
    const copy = canvas && getScreenshotCanvasProvider(canvas)?.({ width: 4, height: 4 })
    return [...(copy?.getContext('2d')?.getImageData(2, 2, 1, 1).data ?? [])]
  }
  return { assets, host, draw, show, pixel }
}

test('the still picture stands in until the portrait is ready, the next fades in under it, and nothing is left', async () => {
  const contexts = WebGLContextManager.getInstance()
  const contextsBefore = contexts.getContextCount()
  const { assets, host, draw, show, pixel } = createFrame()
  const arrive = assets.delay('red')
  show(layered('red'))
  await sleep(20)
  expect(host.textContent).toBe('still')
  arrive()
  await expect.poll(() => [host.textContent, pixel()]).toEqual(['', RED])

  // Twenty seconds are far longer than the checks take, so the fade is still near its start when
  // blue first appears: after 200 ms the old face has an alpha of 0.99, which gives about 252 red
  // and 3 blue.
  show(layered('blue', 20_000))
  await expect.poll(() => pixel()[2]).toBeGreaterThan(0)
  expect(pixel()[0]).toBeGreaterThan(128)
  // Hiding the portrait ends the fade at once, hence no poll here.
  show(layered('blue', 20_000), false)
  expect(pixel()).toEqual(BLUE)
  // Red is still held in the display cache, so it comes back without a load and can be compared at
  // once.
  show(layered('red'))
  expect(pixel()).toEqual(RED)

  expect(contexts.getContextCount()).toBe(contextsBefore + 1)
  draw(null)
  expect([contexts.getContextCount(), assets.unreleased()]).toEqual([contextsBefore, []])
})

test.each([
  ['at once after a still speaker', false],
  ['after a second otherwise', true],
])(
  "another character's face goes %s, and that of the same character stays until the next is ready",
  async (_, stays) => {
    const { assets, host, show, pixel } = createFrame()
    const ann = { ...layered('red'), characterId: 'ann' }
    const ben = { ...layered('blue'), characterId: 'ben' }
    show(ann)
    await expect.poll(pixel).toEqual(RED)

    const arrive = assets.delay('blue')
    // The same character with a new picture: the old face has to outlast the time after which
    // another character's face would go.
    show({ ...ben, characterId: 'ann' })
    await sleep(OTHERS_FACE_MS + 100)
    expect([host.textContent, pixel()]).toEqual(['', RED])
    // Drawing Ann inactive makes her the still speaker of the first case.
    if (!stays) show(ann, false)
    show(ben)
    if (stays) {
      expect(pixel()).toEqual(RED)
      await expect.poll(pixel).toEqual(NOTHING)
    }
    expect(pixel()).toEqual(NOTHING)
    await expect.poll(() => host.textContent).toBe('still')
    arrive()
    await expect.poll(() => [host.textContent, pixel()]).toEqual(['', BLUE])
  },
)

test("another character's face goes as soon as the next has failed", async () => {
  muteConsole('warn')
  const { show, pixel } = createFrame()
  show({ ...layered('red'), characterId: 'ann' })
  await expect.poll(pixel).toEqual(RED)
  // Nothing advances the faked clock, so a wait by `setTimeout` cannot run out and the failure
  // alone can take the face away.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  show({ uri: '', expression: '', characterId: 'ben' })
  await expect.poll(pixel).toEqual(NOTHING)
})

test('a preloaded model is taken over and given its voice, and stands still while the box is hidden', async () => {
  const { assets, show } = createFrame()
  const portrait = {
    uri: '',
    expression: '',
    live2d: { coreAssetPath: '', modelAssetPath: 'm', fileAssetPaths: {}, loop: true },
  }
  const update = vi.fn()
  const display = fakeDisplay({ update, setLipSyncSource: vi.fn() })
  // Stored under the key of the same portrait, so that the component finds this display instead of
  // loading the model, for which no file is provided.
  await preparePortrait(
    assets.api,
    dialoguePortraitPreloadKey(portrait),
    async () => display,
    new AbortController().signal,
  )
  show(portrait)
  await expect.poll(() => update.mock.calls.length).toBeGreaterThan(0)
  expect(display.setLipSyncSource).toHaveBeenCalledOnce()

  show(portrait, false)
  // Calls made up to the hiding are forgotten, and three frames give a running ticker time to show
  // itself.
  update.mockClear()
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame)
  expect(update).not.toHaveBeenCalled()
})

test('without a WebGL context the still picture stays, with one warning', () => {
  const warn = muteConsole('warn')
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  const { engine } = createTestEngine()
  const frame = (color: string) => (
    <DialogueDynamicSpeakerPortrait
      application={engine}
      portrait={layered(color)}
      appearance={{ objectFit: 'cover' }}
      fallback="still"
    />
  )
  const { host, draw } = mount(frame('red'))
  // A second portrait must not warn again, since the list below holds exactly one call.
  draw(frame('blue'))
  expect([host.textContent, host.querySelector('canvas')]).toEqual(['still', null])
  expect(warn.mock.calls).toEqual([[expect.stringContaining('无法创建动态模型渲染画布'), expect.anything()]])
})

test("the stage goes on drawing the speaker's pictures through filters after the speaker's renderer has gone", async () => {
  const { assets, draw, show, pixel } = createFrame()
  const renderer = createSyncRenderer({ width: 8, height: 8 })
  onTestFinished(() => renderer.destroy())
  // The filter matters: it makes this renderer draw through temporary textures, as the speaker's
  // fade does in its own.
  const stage = new Container({
    children: [new Sprite({ texture: assets.texture('red'), filters: [new AlphaFilter()] })],
  })
  const stagePixel = () => [...renderer.extract.pixels(stage).pixels.slice(0, 4)]
  expect(stagePixel()).toEqual(RED)

  show(layered('red'))
  await expect.poll(pixel).toEqual(RED)
  // A long fade keeps a filter in use in the speaker's renderer up to the moment it is unmounted.
  show(layered('blue', 20_000))
  await expect.poll(() => pixel()[2]).toBeGreaterThan(0)
  draw(null)
  expect(stagePixel()).toEqual(RED)
})
