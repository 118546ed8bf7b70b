/*
 * Measures characters on a test stage that has both character layers, first by direct calls and
 * then through a mounted label that uses the hook. Frames are stepped by hand, so a test decides
 * when a move may be noticed.
 */
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { createOffscreenCanvas } from '@engine/application/render/webgl-context-manager'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { mount } from '@engine/testing/rigs/mount'
import { createTestStage } from '@engine/testing/rigs/test-stage'
import { QEVObjectType } from '@engine/types/kinds'
import type { RenderLayerApi } from '@engine/types/render'
import { Texture } from 'pixi.js'
import { createElement } from 'react'
import { expect, test, vi } from 'vitest'
import type { CharacterPlacementAPI } from '../../../sdk/api/placement'
import { createCharacterPlacementAPI } from './use-stage-placement'

/** The UI viewport is half the size of the design. */
function setUp() {
  const stage = createTestStage({ parts: { OverlayCharacter: (engine) => new QEVCharacterLayer(engine) } })
  const overlay = stage.engine.getRenderLayer('OverlayCharacter')
  overlay.initLayer(createOffscreenCanvas(stage.host))
  vi.spyOn(stage.engine, 'getUIViewport').mockReturnValue({ width: 80, height: 45, scale: 2 })
  return { ...stage, overlay, ...createCharacterPlacementAPI(stage.engine) }
}

async function addCharacter(layer: RenderLayerApi, id: string) {
  const sprite = new QEVSprite(id, QEVObjectType.Character, Texture.WHITE)
  await layer.addSprite(sprite, false)
  return Object.assign(sprite, { anchor: { x: 0, y: 0 }, scale: { x: 4, y: 6 }, x: 100, y: 40 })
}

function Label({ useStagePlacement }: Pick<CharacterPlacementAPI, 'useStagePlacement'>) {
  // Shows "undefined" while there is no placement.
  return String(useStagePlacement('mio')?.transform.tx)
}

test('a placement is in viewport pixels and includes the camera, even before a frame is drawn', async () => {
  const { characters, getStagePlacement } = setUp()
  const mio = await addCharacter(characters, 'mio')
  characters.getOffscreenContainer()?.position.set(-20, 0)
  // With the camera at -20, x 100 becomes 80 and is halved to tx 40; y 40 becomes 20, and the
  // scales 4 and 6 become 2 and 3. The local bounds stay 1 by 1, since they are taken before the
  // sprite's own scale.
  expect(getStagePlacement('mio')).toEqual({
    characterId: 'mio',
    layer: 'normal',
    visible: true,
    opacity: 1,
    viewport: { width: 80, height: 45 },
    localBounds: { x: expect.closeTo(0), y: expect.closeTo(0), width: 1, height: 1 },
    transform: { a: 2, b: expect.closeTo(0), c: expect.closeTo(0), d: 3, tx: 40, ty: 20 },
  })
  mio.alpha = 0
  expect(getStagePlacement('mio')).toMatchObject({ visible: false, opacity: 0 })
  // One NaN makes the whole reading null instead of leaving a hole in it.
  mio.rawSprite.x = Number.NaN
  expect(getStagePlacement('mio')).toBeNull()
})

test('a reference finds the overlay first, unless it names a layer or is an id itself', async () => {
  const { characters, overlay, getStagePlacement } = setUp()
  for (const id of ['mio', 'ren', 'overlay:aki']) await addCharacter(characters, id)
  for (const id of ['mio', 'aki']) await addCharacter(overlay, id)
  // "overlay:ren" finds nothing because the prefix limits the search to the overlay, and ren is
  // only on the normal layer. "overlay:aki" is a full id on the normal layer, which is tried
  // before the prefix is read.
  const references = ['mio', 'normal:mio', 'overlay:ren', 'overlay:aki', 'nobody']
  const layers = references.map((reference) => getStagePlacement(reference)?.layer)
  expect(layers).toEqual(['overlay', 'normal', undefined, 'normal', undefined])
})

test('a label follows visible moves and a resize, and nothing is read while the stage is idle', async () => {
  const { engine, characters, overlay, ticker, useStagePlacement } = setUp()
  const frame = async () => {
    ticker.step()
    // Gives the label a turn to render again before its text is read.
    await new Promise((resolve) => setTimeout(resolve))
  }
  const { host, draw } = mount(createElement(Label, { useStagePlacement }))
  const mio = await addCharacter(characters, 'mio')
  await frame()
  expect(host.textContent).toBe('50')

  // Half a design pixel is 0.25 in the viewport, within the tolerance of 0.5, so the label keeps
  // its 50.
  mio.x = 100.5
  await frame()
  expect(host.textContent).toBe('50')
  const reads = vi.spyOn(characters, 'getSprite')
  // This gives 50.75, which is 0.75 from the 50 on show. Measured from 50.25 it would be just 0.5
  // and pass as unchanged, so slow moves must be compared with what is shown.
  mio.x = 101.5
  overlay.requestRender()
  await frame()
  expect(host.textContent).toBe('50.75')
  await frame()
  await frame()
  expect(reads).toHaveBeenCalledOnce()
  expect(ticker.getTicker().count).toBe(0)

  // The design now equals the viewport, so the scale is 1 and tx is the plain 101.5.
  engine.setResolution(80, 45)
  await expect.poll(() => host.textContent).toBe('101.5')

  draw(null)
  reads.mockClear()
  // A move this large would change the label if it were still mounted.
  mio.x = 0
  await frame()
  expect(reads).not.toHaveBeenCalled()
})
