/*
 * Loads a Live2D portrait from files held in memory and draws it with a renderer of its own, so
 * that tests can check pixels. The fake asset server answers from one table of files and supplies
 * the Core as a script made for the requested form. `show` loads and places a display, and `look`
 * then draws the stage and returns a reader for that picture. `watchResources` works separately:
 * it counts what is created after it is called.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { loadLive2DPortraitDisplay } from '@engine/portraits/runtimes'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { Live2DPortraitConfig } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { Container } from 'pixi.js'
import { onTestFinished, vi } from 'vitest'
import { CANVAS, catFiles, catSettings, MODEL, TEXTURE } from '../../../../scripts/sample/models/live2d/cat.mjs'
import { standInCoreScript } from '../../../../scripts/sample/models/live2d/stand-in-core.mjs'
import textureUrl from '../../../../scripts/sample/showcase/media/cat.webp?url'
import { fake } from '../fakes/fake'

export type CoreForm = Parameters<typeof standInCoreScript>[0]

const SIDE_PX = 200
/**
 * Pixels per unit of the model's canvas, so that the canvas height fills the square stage.
 */
const SCALE = SIDE_PX / CANVAS.height

/** The showcase's cat on a small stage, under a stand-in Core. `changedFiles` replace or add to the model's files. */
export async function setUpCat(form: CoreForm, changedFiles: Record<string, string | object> = {}) {
  const texture = await (await fetch(textureUrl)).arrayBuffer()
  // Later entries win, so a changed file replaces the model's own, the texture included.
  const files: Record<string, string | object> = { ...catFiles, [TEXTURE]: texture, ...changedFiles }
  // Binary files pass as they are, text is encoded, and other objects become JSON first. A path
  // that is not in the table throws, which the loader sees as a rejected request.
  const bytesOf = (file: string | object | undefined) => {
    if (file === undefined) throw new Error('No such file.')
    if (file instanceof ArrayBuffer) return file
    return new TextEncoder().encode(typeof file === 'string' ? file : JSON.stringify(file)).buffer
  }
  const assets = fake<AssetsServerSystemApi>({
    // The script has to be encoded, or characters such as "#" would cut the data address short.
    getURL: () => `data:text/javascript,${encodeURIComponent(standInCoreScript(form))}`,
    toJSON: async () => files[MODEL] ?? catSettings,
    toArrayBuffer: async (path) => bytesOf(files[path]),
  })
  // Each file is mapped to its own name, so the paths that the loader asks for are the keys of
  // `files`.
  const config = (changes: Partial<Live2DPortraitConfig> = {}): Live2DPortraitConfig => ({
    coreAssetPath: 'core.js',
    modelAssetPath: MODEL,
    fileAssetPaths: Object.fromEntries(Object.keys(files).map((file) => [file, file])),
    loop: true,
    ...changes,
  })

  const renderer = createSyncRenderer({ width: SIDE_PX, height: SIDE_PX, backgroundAlpha: 0 })
  const stage = new Container()
  const displays: PortraitDisplay[] = []
  // Displays go before the renderer that drew them. The global Core and its script element are
  // removed too, so that the next test can load a Core of another form.
  onTestFinished(() => {
    for (const display of displays) display.destroy()
    renderer.destroy()
    globalThis.Live2DCubismCore = undefined
    document.querySelector('script[data-qev-live2d-cubism-core]')?.remove()
  })

  async function load(changes?: Partial<Live2DPortraitConfig>): Promise<PortraitDisplay> {
    const display = await loadLive2DPortraitDisplay(config(changes), assets)
    displays.push(display)
    return display
  }

  return {
    config,
    renderer,
    stage,
    load,
    /** Loads a display and puts it on the stage, with the middle of its bounds in the middle. */
    async show(changes?: Partial<Live2DPortraitConfig>): Promise<PortraitDisplay> {
      const display = await load(changes)
      const { displayObject, bounds } = display
      // The pivot is in the display's own units and `x` in stage pixels. Bounds of 100 by 400 give
      // pivot 50, x 100 and scale 0.5, so the model is 200 pixels high and centred.
      displayObject.pivot.x = bounds.width / 2
      displayObject.x = SIDE_PX / 2
      displayObject.scale.set(SIDE_PX / bounds.height)
      stage.addChild(displayObject)
      return display
    },
    /** Draws the stage. Returns a reader of premultiplied colours, by place on the model's canvas from its top middle. */
    look(): (x: number, y: number) => number[] {
      renderer.render(stage)
      const { gl } = renderer
      const pixels = new Uint8Array(SIDE_PX * SIDE_PX * 4)
      // Read straight after the render, since a browser may clear the drawing buffer once the
      // frame has been presented.
      gl.readPixels(0, 0, SIDE_PX, SIDE_PX, gl.RGBA, gl.UNSIGNED_BYTE, pixels)
      return (x, y) => {
        // WebGL returns rows from the bottom up, hence the subtraction. With a scale of 0.1, the
        // place (100, 500) is row 150 and column 110, so byte 120440. Rows end at 199, so `y` must
        // be above 0.
        const at = (Math.floor(SIDE_PX - y * SCALE) * SIDE_PX + Math.floor(SIDE_PX / 2 + x * SCALE)) * 4
        return [...pixels.subarray(at, at + 4)]
      }
    },
  }
}

/** Counts, from now on, what was made and not given back. Objects of a lost context count as given back. */
export function watchResources(): () => Record<string, number> {
  const contextsBefore = WebGLContextManager.getInstance().getContextCount()
  const gl = WebGL2RenderingContext.prototype
  const alive = (kind: 'Texture' | 'Buffer' | 'Framebuffer' | 'Program') => {
    // The spies still call the real methods. They sit on the prototype, so calls from every WebGL
    // 2 context are counted.
    const made = vi.spyOn(gl, `create${kind}`).mock
    const deleted = vi.spyOn(gl, `delete${kind}`).mock
    return () =>
      made.results.filter(({ value }, index) => {
        // `contexts` and `results` have the same order, so the index leads from an object to the
        // context that made it.
        const context = made.contexts[index]
        const isLost = context instanceof WebGL2RenderingContext && context.isContextLost()
        return !isLost && !deleted.calls.some(([object]) => object === value)
      }).length
  }
  const [textures, buffers, frameBuffers, programs] = [
    alive('Texture'),
    alive('Buffer'),
    alive('Framebuffer'),
    alive('Program'),
  ]
  // A plain difference of calls: revoking an address that was made before the watch began lowers
  // the count.
  const created = vi.spyOn(URL, 'createObjectURL').mock
  const revoked = vi.spyOn(URL, 'revokeObjectURL').mock
  return () => ({
    contexts: WebGLContextManager.getInstance().getContextCount() - contextsBefore,
    textures: textures(),
    buffers: buffers(),
    frameBuffers: frameBuffers(),
    programs: programs(),
    blobAddresses: created.calls.length - revoked.calls.length,
  })
}
