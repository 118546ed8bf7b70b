/*
 * Loads a sample cat model in a real browser and judges it by the pixels it draws. Most tests run
 * under both forms of the Core, because each has its own way of drawing and its own rules for
 * changes in place. `look` reads the picture, `play` moves the display on, and `watchResources`
 * counts what a load or a destroyed model leaves behind. The last two tests cover the time step
 * and the time limit of R5 models.
 */
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { yieldToEventLoop } from '@engine/base/signals'
import { muteConsole } from '@engine/testing/probes/console'
import { type CoreForm, setUpCat, watchResources } from '@engine/testing/rigs/live2d-cat'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { describe, expect, test, vi } from 'vitest'
import { catSettings, MODEL, TEXTURE } from '../../../../scripts/sample/models/live2d/cat.mjs'

type Look = (x: number, y: number) => number[]

/** The library's breath would turn the head away from the places that the tests read. */
const STILL_HEAD = { ParamAngleY: 0, ParamAngleZ: 0, ParamBreath: 0 }
const controls = (expressionNames: string[] = []) => ({
  expressionNames,
  expressionGroups: {},
  parameterValues: STILL_HEAD,
})

/**
 * Needs full alpha, so a transparent pixel, whose red is 0 as well, does not pass for a dark one.
 */
const isDark = ([red = 0, , , alpha]: number[]) => alpha === 255 && red < 150
const hasOpenEyes = (look: Look) => isDark(look(92, 304))
const hasOpenMouth = (look: Look) => isDark(look(0, 396))
const belly = (look: Look) => look(0, 650)
/**
 * A precision of -1 lets a channel be off by less than 5.
 */
const near = (colour: number[]) => colour.map((channel) => expect.closeTo(channel, -1))

/** In frames of 100 ms, between which a motion that has ended can start again. */
async function play(display: PortraitDisplay, seconds: number): Promise<void> {
  for (let frame = 0; frame < seconds * 10; frame++) {
    await yieldToEventLoop()
    display.update(0.1)
  }
}

/** A model whose only motion group shuts the eyes for the first 0.15 of its 0.35 seconds. Its counts are wrong. */
const WINKING = {
  [MODEL]: {
    FileReferences: {
      Moc: 'cat.moc3',
      Textures: [TEXTURE],
      Motions: { Wink: [{ File: 'w.motion3.json', Sound: 'w.wav' }] },
    },
  },
  'w.wav': '',
  'w.motion3.json': {
    Version: 3,
    Meta: { Duration: 0.35, Fps: 30, Loop: true, FadeInTime: 0, FadeOutTime: 0, CurveCount: 0, TotalPointCount: 0 },
    Curves: [{ Target: 'Parameter', Id: 'ParamEyeSmile', Segments: [0, 1, 2, 0.15, 0, 0, 0.35, 0] }],
  },
}

describe.each<CoreForm>(['4', 'r5'])('under a Core of form %s', (form) => {
  test('the first pose is drawn, and follows the tint and the alpha of the display and of its parents', async () => {
    const { show, look, stage } = await setUpCat(form)
    const cat = await show()
    expect(cat.bounds).toEqual({
      x: 0,
      y: 0,
      ...(form === '4' ? { width: 600, height: 800 } : { width: 1024, height: 1024 }),
    })
    expect([belly(look()), look()(-280, 700)]).toEqual([near([255, 241, 220, 255]), [0, 0, 0, 0]])

    cat.setTint(0xff8000)
    // The tint multiplies each channel: green becomes 241 * 128 / 255, about 121, and blue becomes
    // 0.
    expect(belly(look())).toEqual(near([255, 121, 0, 255]))
    cat.setTint(0xffffff)
    cat.displayObject.alpha = 0.5
    stage.alpha = 0.5
    // Both alphas multiply to 0.25. The colours read are premultiplied, so 255, 241 and 220 shrink
    // to 64, 60 and 55 along with the alpha.
    expect(belly(look())).toEqual(near([64, 60, 55, 64]))
  })

  test('speech opens the mouth, which clips the tongue, and silence shuts it', async () => {
    const { show, look } = await setUpCat(form)
    const cat = await show({ controls: controls() })
    const showsTongue = () => (look()(0, 430)[1] ?? 0) < 180
    // Lip sync follows the real clock, so a fixed number of updates would prove nothing. Each poll
    // draws one more frame while real time passes.
    const nextFrame = (read: () => boolean) => () => {
      cat.update(0.016)
      return read()
    }
    expect([hasOpenMouth(look()), showsTongue()]).toEqual([false, false])
    cat.setLipSyncSource?.(() => ({ shape: 'a', openness: 1 }))
    await expect.poll(nextFrame(() => hasOpenMouth(look()) && showsTongue())).toBe(true)
    cat.setLipSyncSource?.(() => null)
    // Joined by "or" where opening used "and", so the poll ends when both the mouth and the tongue
    // are gone.
    await expect.poll(nextFrame(() => hasOpenMouth(look()) || showsTongue())).toBe(false)
  })

  test('an expression named like its file is shown, and controls take its place and give it back', async () => {
    const name = 'smile.exp3.json'
    const FileReferences = { ...catSettings.FileReferences, Expressions: [{ Name: name, File: name }] }
    const { show, look, config } = await setUpCat(form, { [MODEL]: { ...catSettings, FileReferences } })
    const cat = await show({ expressionName: name })
    const eyes = []
    // The smile shuts the eyes. Controls that do not name it open them, removing the controls
    // brings the smile back, and controls that name it shut them again.
    for (const next of [undefined, controls(), undefined, controls([name])]) {
      expect(cat.updateLive2DPresentation?.(config({ expressionName: name, controls: next }))).toBe(true)
      await play(cat, 0.4)
      eyes.push(hasOpenEyes(look()))
    }
    expect(eyes).toEqual([false, true, false, false])
  })

  test.each([
    [true, 3],
    [false, 1],
  ])('with loop %s, a motion is seen %i times in a row', async (loop, expected) => {
    const warnings = muteConsole('warn')
    const { show, look } = await setUpCat(form, WINKING)
    const cat = await show({
      loop,
      motionName: 'Unknown',
      controls: { ...controls(), parameterValues: { ...STILL_HEAD, ParamEyeOpen: 1 } },
    })
    let frames = ''
    // Twelve frames make 1.2 seconds, enough for a motion of 0.35 seconds to start three times.
    // Each run of "-" is one wink.
    for (let frame = 0; frame < 12; frame++) {
      await play(cat, 0.1)
      frames += hasOpenEyes(look()) ? 'o' : '-'
    }
    expect(frames.match(/-+/g)).toHaveLength(expected)
    // Neither the unknown motion name, which falls back to the one group there is, nor the wrong
    // counts may cause a warning.
    expect(warnings).not.toHaveBeenCalled()
  })

  test('only an R5 model changes its motion in place, and none its files or after it is destroyed', async () => {
    const { show, config } = await setUpCat(form)
    const cat = await show()
    // A new motion name is refused under form 4, where the motion, expression and loop have to
    // stay as they were.
    expect(cat.updateLive2DPresentation?.(config({ motionName: 'Nod' }))).toBe(form === 'r5')
    expect(cat.updateLive2DPresentation?.(config({ fileAssetPaths: {} }))).toBe(false)
    cat.destroy()
    cat.destroy()
    expect(cat.canUpdateLive2DPresentation?.(config())).toBe(false)
  })

  test('five models in turn hold as much as two, and the last takes its context along', async () => {
    const { show, look } = await setUpCat(form)
    const count = watchResources()
    const counts = []
    let shown: PortraitDisplay | undefined
    for (let change = 0; change < 5; change++) {
      // The next model is loaded before the former is destroyed, so two exist for a while at each
      // change but the first. That makes the second count the one to compare with.
      const next = await show()
      look()
      shown?.destroy()
      shown = next
      counts.push(count())
    }
    expect(counts[4]).toEqual(counts[1])
    // R5 models share one context of their own. Under form 4 the counter finds none besides the
    // renderer's.
    expect(counts[1]?.contexts).toBe(form === 'r5' ? 1 : 0)
    shown?.destroy()
    expect(count()).toMatchObject({ contexts: 0, frameBuffers: 0, blobAddresses: 0 })
  })

  test.each([
    ['a broken texture', { [TEXTURE]: 'no picture' }, /decode/],
    ['a model file that the Core refuses', { 'cat.moc3': 'MOC3\u0005' }, 'Live2D moc3 内容无效'],
    ['a broken expression', { 'smile.exp3.json': '{' }, /JSON/],
  ])('%s fails the load and leaves nothing behind', async (_, files, message) => {
    muteConsole('warn')
    const { show } = await setUpCat(form, files)
    // Taken after the set-up, so that the zeros below speak of the failed load alone.
    const count = watchResources()
    await expect(show()).rejects.toThrow(message)
    expect(Object.values(count())).toEqual([0, 0, 0, 0, 0, 0])
  })

  test('the model is drawn again after its context was lost', async () => {
    muteConsole('warn')
    const { show, look, renderer, config } = await setUpCat(form)
    const registered = vi.spyOn(WebGLContextManager.getInstance(), 'registerContext')
    const cat = await show({ controls: controls() })
    look()
    // An R5 model draws in a context that gets registered, which the spy catches if it is set
    // before the load. With no such call, the renderer's own context is the one to lose.
    const gl = registered.mock.calls[0]?.[1] ?? renderer.gl
    const extension = gl.getExtension('WEBGL_lose_context')
    const event = (type: string) => new Promise((resolve) => gl.canvas.addEventListener(type, resolve))
    extension?.loseContext()
    await event('webglcontextlost')
    // Just the renderer's context is restored here. The R5 model has to draw again although its
    // old context stays lost.
    if (form === '4') {
      await yieldToEventLoop()
      extension?.restoreContext()
      await event('webglcontextrestored')
    }
    // Changes the face after the loss, so that a picture left over from before, with open eyes,
    // cannot pass.
    cat.updateLive2DPresentation?.(config({ controls: controls(['smile']) }))
    cat.update(0.016)
    expect([belly(look()), hasOpenEyes(look())]).toEqual([near([255, 241, 220, 255]), false])
  })
})

test('a hidden R5 model moves on without being drawn, by at most a tenth of a second an update', async () => {
  const { show, look, stage } = await setUpCat('r5', WINKING)
  const cat = await show({
    loop: false,
    controls: { ...controls(), parameterValues: { ...STILL_HEAD, ParamEyeOpen: 1 } },
  })
  // Five seconds would end the wink. Cut to 0.1 seconds, the motion is still in its first 0.15,
  // with the eyes shut.
  cat.update(5)
  expect(hasOpenEyes(look())).toBe(false)
  stage.visible = false
  await play(cat, 0.2)
  stage.visible = true
  // The motion now stands at about 0.3 seconds, but the canvas still holds the picture from before
  // the model was hidden.
  expect(hasOpenEyes(look())).toBe(false)
  // Moves no time, so the open eyes prove that the motion went on while hidden.
  cat.update(0)
  expect(hasOpenEyes(look())).toBe(true)
})

test('an R5 load that never ends fails after 30 seconds, and leaves nothing behind', async () => {
  const { show } = await setUpCat('r5')
  const count = watchResources()
  // A decode that never settles holds the load in its texture stage, which the error message below
  // names.
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(new Promise(() => {}))
  const timers = vi.spyOn(window, 'setTimeout')
  const load = show()
  // Waits until the load has reached the textures, then calls the callback of the 30 second timer
  // by hand.
  await expect.poll(() => decode.mock.calls).toHaveLength(1)
  const [timeUp] = timers.mock.calls.find(([, ms]) => ms === 30_000) ?? []
  if (typeof timeUp === 'function') timeUp()
  await expect(load).rejects.toThrow('Cubism 5 模型加载超时（Framework 状态 textures）')
  expect(Object.values(count())).toEqual([0, 0, 0, 0, 0, 0])
})
