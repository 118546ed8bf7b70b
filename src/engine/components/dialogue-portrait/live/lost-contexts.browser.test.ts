/*
 * Loses and restores the page's WebGL contexts at four moments and checks that portraits of six
 * kinds come back as they were. Each kind supplies a loader, whose displays go both on the test
 * stage and into a `SpeakerCanvas`, since each place draws with a context of its own.
 * `watchContexts` records the contexts and controls their loss, `look` reduces both places to
 * coarse colours, and the first look, taken before any loss, is the reference for the later ones.
 */
import { attachFilter } from '@engine/application/render/filter-list'
import { getScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import { attempt } from '@engine/base/errors'
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { createDifferentialPortraitDisplay, loadSpinePortraitDisplay } from '@engine/portraits/runtimes'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { fakeSprite } from '@engine/testing/fakes/fake-sprite'
import { catConfig, SPINE_PAGE, spineAssets } from '@engine/testing/fixtures/spine'
import { muteConsole } from '@engine/testing/probes/console'
import { loadImage, paint } from '@engine/testing/probes/pictures'
import { setUpCat } from '@engine/testing/rigs/live2d-cat'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import type { SpinePortraitRuntimeVersion } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { AlphaFilter, Sprite, Texture } from 'pixi.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import spinePageUrl from '../../../../../scripts/sample/showcase/media/spine-cat.webp?url'
import { SpeakerCanvas } from './speaker-canvas'

const SIZE = { width: 160, height: 90 }
/**
 * Each cell stands for 10 by 10 pixels of the picture.
 */
const CELLS = { width: 16, height: 9 }

type Load = () => Promise<PortraitDisplay>

/**
 * Red on the left, blue at the top right and nothing at the bottom right, so a flipped picture
 * would differ.
 */
const badge = () =>
  paint(80, 80, (pen) => {
    pen.fillStyle = '#f00'
    pen.fillRect(0, 0, 40, 80)
    pen.fillStyle = '#00f'
    pen.fillRect(40, 0, 40, 40)
  })

/**
 * One texture serves all displays of this loader, while each load makes a new sprite, as a sprite
 * can have only one parent.
 */
async function stillPicture(): Promise<Load> {
  const texture = Texture.from(badge())
  const bounds = { x: 0, y: 0, width: 80, height: 80 }
  return async () => fakeDisplay({ displayObject: new Sprite(texture), bounds })
}

async function layeredPortrait(): Promise<Load> {
  const assets = new FakeAssets()
  assets.provide('badge', Texture.from(badge()))
  const layers = [{ id: 'body', defaultOptionId: 'badge', options: [{ id: 'badge', assetPath: 'badge' }] }]
  const portrait = normalizeDifferentialPortrait({ id: 'ann', width: 80, height: 80, layers })
  if (!portrait) throw new Error('Not a portrait')
  return () => createDifferentialPortraitDisplay(portrait, assets.api)
}

const spineModel = (version: SpinePortraitRuntimeVersion) => async (): Promise<Load> => {
  const assets = spineAssets(version)
  assets.pictures.provide(SPINE_PAGE, Texture.from(await loadImage(spinePageUrl)))
  return () => loadSpinePortraitDisplay(catConfig(version, { animationName: '' }), assets.api)
}

/** All contexts that the page makes from now on, and the way to lose them together, as a reset graphics card does. */
function watchContexts() {
  const contexts = new Set<WebGL2RenderingContext>()
  const { getContext } = HTMLCanvasElement.prototype
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function (
    this: HTMLCanvasElement,
    ...request: Parameters<typeof getContext>
  ) {
    const context = getContext.apply(this, request)
    if (context instanceof WebGL2RenderingContext) contexts.add(context)
    return context
  })
  const nextEvent = ({ canvas }: WebGL2RenderingContext, name: string) =>
    new Promise<Event>((resolve) => canvas.addEventListener(name, resolve, { once: true }))

  /** `meanwhile` runs while no context admits its loss yet. Returns the way to have them restored. */
  return async function lose(meanwhile?: () => void): Promise<() => Promise<void>> {
    // A context that is lost already would send no further event, and the wait below would never
    // end.
    const lost = [...contexts].filter((gl) => !gl.isContextLost())
    // Fetched before the loss, because a lost context returns null for its extensions.
    const switches = lost.map((gl) => gl.getExtension('WEBGL_lose_context'))
    const events = Promise.all(lost.map((gl) => nextEvent(gl, 'webglcontextlost')))
    for (const control of switches) control?.loseContext()
    if (meanwhile) {
      const denial = vi.spyOn(WebGL2RenderingContext.prototype, 'isContextLost').mockReturnValue(false)
      meanwhile()
      denial.mockRestore()
    }
    // A context can be restored only if a listener prevented the default of its loss event. The
    // others are left out later, as their restored event would never come.
    const claimed = (await events).map((event) => event.defaultPrevented)
    // The browser restores none before the event is over.
    await new Promise((resolve) => setTimeout(resolve))
    return async () => {
      const restored = Promise.all(
        lost.filter((_, index) => claimed[index]).map((gl) => nextEvent(gl, 'webglcontextrestored')),
      )
      for (const [index, control] of switches.entries()) if (claimed[index]) control?.restoreContext()
      await restored
    }
  }
}

/** A figure on the stage, faded by a filter as one that does not speak, and a face in the dialogue box. */
function setUpPlaces() {
  const { characters, ticker, host } = createTestStage()
  const frame = host.appendChild(document.createElement('div'))
  Object.assign(frame.style, { width: `${SIZE.width}px`, height: `${SIZE.height}px`, position: 'relative' })
  const box = new SpeakerCanvas(frame, 60)
  onTestFinished(() => box.destroy())
  box.setActive(true)
  const boxCanvas = frame.querySelector('canvas')

  function putOnStage(display: PortraitDisplay): void {
    const { displayObject: rawSprite, bounds } = display
    rawSprite.scale.set(SIZE.height / bounds.height)
    rawSprite.position.set(60, -bounds.y * rawSprite.scale.y)
    attachFilter(rawSprite, new AlphaFilter({ alpha: 0.9 }))
    // An update by zero seconds lets no time pass for the figure, while the box advances by its
    // own ticker.
    const onUpdate = () => display.update(0) !== false
    void characters.addSprite(fakeSprite('figure', { rawSprite, onUpdate, needsContinuousUpdates: () => true }))
  }

  return {
    step: () => ticker.step(),
    putOnStage,
    putInBox: (display: PortraitDisplay) =>
      box.present({ display, characterId: 'ann', fit: { crop: undefined, objectFit: 'contain' } }, 0),
    clear() {
      void characters.removeSprite('figure', false)
      // The face belongs to `ann`, so no id at all counts as another character and takes it off
      // without a fade.
      box.clearUnlessOf(undefined, 0)
    },
    /** The colours of both places, coarse enough for a model that breathes. */
    look(): number[] {
      ticker.step()
      const pictures = [
        characters.captureScreenshotCanvas(SIZE),
        boxCanvas && getScreenshotCanvasProvider(boxCanvas)?.(SIZE),
      ]
      return pictures.flatMap((picture) => {
        const pen = new OffscreenCanvas(CELLS.width, CELLS.height).getContext('2d')
        if (pen) pen.imageSmoothingQuality = 'high'
        // A missing picture leaves its cells transparent, which counts as a difference instead of
        // an error. Both places together give 2 × 16 × 9 × 4 = 1152 values.
        if (picture) pen?.drawImage(picture, 0, 0, CELLS.width, CELLS.height)
        return [...(pen?.getImageData(0, 0, CELLS.width, CELLS.height).data ?? [])]
      })
    },
  }
}

/**
 * Counts colour values that are more than 64 apart; a missing value in `b` is taken as 0, so an
 * empty `b` stands for a blank picture.
 */
const differing = (a: number[], b: number[]) =>
  a.filter((value, index) => Math.abs(value - (b[index] ?? 0)) > 64).length

test.each<[string, () => Promise<Load>]>([
  ['a still picture', stillPicture],
  ['a layered portrait', layeredPortrait],
  ['a Spine 3.8 model', spineModel('3.8')],
  ['a Spine 4.3 model', spineModel('4.3')],
  ['a Live2D model under an old Core', async () => (await setUpCat('4')).load],
  ['a Live2D model under an R5 Core', async () => (await setUpCat('r5')).load],
])('%s is drawn again whenever its contexts are lost: before, while or after it loads', async (_, setUp) => {
  for (const method of ['warn', 'error'] as const) muteConsole(method)
  // Has to precede the setup, since contexts made earlier are not recorded.
  const lose = watchContexts()
  const load = await setUp()
  const places = setUpPlaces()
  const show = (figure: PortraitDisplay, face: PortraitDisplay) => {
    places.putOnStage(figure)
    places.putInBox(face)
  }
  const displays: PortraitDisplay[] = []
  onTestFinished(() => {
    for (const display of displays) display.destroy()
  })
  async function loadBoth(): Promise<[PortraitDisplay, PortraitDisplay]> {
    const both = [await load(), await load()] as const
    displays.push(...both)
    return [...both]
  }
  show(...(await loadBoth()))
  const picture = places.look()
  // Guards against a blank reference, which blank pictures would match later.
  expect(differing(picture, [])).toBeGreaterThan(40)

  const losses: Record<string, () => Promise<void>> = {
    async before() {
      await (await lose())()
      show(...(await loadBoth()))
    },
    async while() {
      // The load is under way when the contexts go, and its displays are shown before they are
      // restored.
      const loading = loadBoth()
      const restore = await lose()
      show(...(await loading))
      places.step()
      await restore()
    },
    async 'after, unnoticed'() {
      const [figure, face] = await loadBoth()
      // The displays arrive intact but are first shown between the loss and its event. The box
      // renders within `present`, which may throw then, so `attempt` lets the test go on.
      const restore = await lose(() => {
        places.putOnStage(figure)
        places.step()
        attempt(() => places.putInBox(face))
      })
      await restore()
    },
    async after() {
      // Shown and drawn before the loss, so the pictures have to be uploaded anew.
      show(...(await loadBoth()))
      places.step()
      const restore = await lose()
      places.step()
      await restore()
    },
  }
  // The rounds run in this order on the same places, so a context left unrestored would spoil the
  // ones after it.
  for (const [moment, happen] of Object.entries(losses)) {
    places.clear()
    await happen()
    // Polls, since redrawing may take several frames; fewer than 8 of the 1152 values may differ.
    await expect.poll(() => differing(places.look(), picture), { message: moment }).toBeLessThan(8)
  }
})
