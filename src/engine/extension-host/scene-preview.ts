/*
 * Draws a scene into an element of the page by running a second, small engine there. mount checks
 * the layers, puts a stage of the design size into the element, starts an engine on it and waits
 * until the first frame is committed. Success hands the caller a dispose function; a failure or an
 * abort on the way runs the same function before the error goes out. The signal stays connected
 * after the opening, so a later abort also removes the scene.
 */
import type { EngineOptions } from '@engine/application/engine/engine-application'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { onAbort, untilAborted } from '@engine/base/signals'
import { readOneOf, readTrimmed } from '@engine/content/read'
import { normalizeSceneLightingConfig } from '@engine/content/stage/lighting'
import { translateStudioText } from '@engine/i18n/studio-text'
import { toRuntimeSceneLayer } from '@engine/scripting/compiler/converters/scene/scene-record'
import { OPAddScene } from '@engine/scripting/operations/stage/add-scene'
import { type QEVEngine, QEVEngineAdapters, QEVRenderLayers } from '@engine/types/engine'
import type { FileSystemAdapter } from '@engine/types/host'
import type { SceneLayerDefinition } from '@engine/types/project-meta'
import { SCENE_DISPLAY_TYPES, type SceneData } from '@engine/types/scene'
import type { GallerySceneOptions } from '@engine/types/visual-ui-runtime'
import type { SceneRenderAPI } from '../../sdk/api/stage'

const log = createLogger('[sceneRender]')

/** Handed in by the page, because only the page knows what an engine is made of. */
export type CreateEngine = (options: EngineOptions) => QEVEngine

/** The temporary engine must neither see nor touch the player's files. */
const NO_FILES: FileSystemAdapter = {
  // Reads find nothing and writes succeed without doing anything, so the engine behaves as on an
  // empty disk.
  readDir: async () => [],
  readFile: async () => null,
  exists: async () => false,
  writeFile: async () => {},
  deleteFile: async () => {},
  mkdir: async () => {},
}

/**
 * Gives each stage its own id. The engine finds its holder by that id, so two previews open at
 * once must not share one.
 */
let nextStageNumber = 1

/** Draws scenes into page elements with a small engine for each, beside the game and out of its sight. */
export function createSceneRenderAPI(game: QEVEngine, createEngine: CreateEngine): SceneRenderAPI {
  return {
    async mount(container, layers, options = {}) {
      const { signal } = options
      if (signal?.aborted) throw sceneRenderAbortError(signal)
      // Comes before the stage is added, so that a bad layer is refused while the page is still
      // untouched.
      const scene = buildAddSceneNodeData(`__gallery-preview-${Date.now()}`, layers, options)
      const stage = addStage(container, game.getConfig())
      // Stays undefined until createEngine returns, because dispose may have to clean up when only
      // the stage exists.
      let engine: QEVEngine | undefined
      // May run more than once, for instance on an abort and again in the catch block. Clearing
      // the engine at the end keeps it from being destroyed twice.
      const dispose = () => {
        stopListening()
        stage.remove()
        attempt(
          () => engine?.destroy(),
          (error) => log.warn('临时引擎 destroy 出错:', error),
        )
        engine = undefined
      }
      // dispose uses this constant, so nothing may call dispose before this line is done.
      const stopListening = onAbort(signal, dispose)
      try {
        engine = createEngine(previewOptions(game, stage.selector))
        await untilAborted(drawScene(engine, scene), signal)
        // Catches an abort that arrives just as the drawing finishes. Without it the caller would
        // get a preview that is already disposed.
        if (signal?.aborted) throw sceneRenderAbortError(signal)
        return { dispose }
      } catch (error) {
        dispose()
        throw error
      }
    },
  }
}

/** An element of the design size that covers the container, whatever size that takes. */
function addStage(container: HTMLElement, { width, height }: { width: number; height: number }) {
  const element = document.createElement('div')
  element.id = `__qev-gallery-stage-${nextStageNumber++}`
  // The scale of 0 keeps the stage out of sight until the container has a size to cover.
  Object.assign(element.style, {
    position: 'absolute',
    left: '0',
    top: '0',
    width: `${width}px`,
    height: `${height}px`,
    transformOrigin: 'top left',
    transform: 'scale(0)',
  })
  container.append(element)
  const coverContainer = () => {
    const { clientWidth, clientHeight } = container
    // A container that is hidden or not laid out yet measures 0. The last transform is kept until
    // the observer reports a real size.
    if (clientWidth === 0 || clientHeight === 0) return
    // The larger ratio covers both directions and lets the surplus stick out evenly. With a design
    // of 320 by 180 in a container of 160 by 120 the ratios are 0.5 and 0.67; at 0.67 the stage is
    // about 213 wide, so left is about -27 and top is 0.
    const scale = Math.max(clientWidth / width, clientHeight / height)
    const left = (clientWidth - width * scale) / 2
    const top = (clientHeight - height * scale) / 2
    element.style.transform = `translate(${left}px, ${top}px) scale(${scale})`
  }
  // Before the engine starts, which chooses its resolution by the size on the page.
  coverContainer()
  const observer = new ResizeObserver(coverContainer)
  observer.observe(container)
  return {
    selector: `#${element.id}`,
    remove() {
      observer.disconnect()
      element.remove()
    },
  }
}

/**
 * Size, asset servers and path mapping come from the game, so that the same layers find the same
 * pictures. The id and the variable namespace are the preview's own, which keeps its state apart
 * from the game's.
 */
function previewOptions(game: QEVEngine, holderSelector: string): EngineOptions {
  const config = game.getConfig()
  return {
    preview: true,
    holderSelector,
    config: {
      title: translateStudioText('场景渲染预览'),
      gameId: 'scene-render-preview',
      variable_session_namespace: 'studio-scene-render-preview',
      game_data_dir: './transient-scene-render',
      background_color: '#000000',
      width: config.width,
      height: config.height,
      assets_server: config.assets_server,
      patch_assets_server: config.patch_assets_server,
      pathToHash: config.pathToHash,
      // Without these a scene would look different from the stage, or be too large for the device.
      graphicsRendering: config.graphicsRendering,
      renderScaleLimits: config.renderScaleLimits,
      androidTextureVariants: config.androidTextureVariants,
    },
    adapters: { FileSystem: NO_FILES, Screenshot: game.getAdapter(QEVEngineAdapters.Screenshot) },
  }
}

async function drawScene(engine: QEVEngine, scene: SceneData): Promise<void> {
  await engine.whenReady()
  await engine.run([new OPAddScene(scene)])
  // run alone does not prove that the picture is on the canvas, so mount waits for the commit as
  // well. Another result than 'committed' counts as a failure.
  const result = await engine.getRenderLayer(QEVRenderLayers.Scene).waitForStableRenderCommit()
  if (result !== 'committed') throw new Error('[sceneRender] 场景首帧未完成提交')
}

function buildAddSceneNodeData(
  sceneId: string,
  layers: readonly unknown[],
  { lighting, displayType }: GallerySceneOptions,
): SceneData {
  if (!layers?.length) throw new Error('[gallery-scene-render] layers 不能为空 — 至少要一张图才能渲染场景')
  // Looks for the first bad layer by index, so that the message can point at it.
  const broken = layers.findIndex((layer) => !isDrawableLayer(layer))
  if (broken >= 0) throw new Error(`[gallery-scene-render] layers[${broken}].assetPath 缺失或非字符串`)
  return {
    sceneId,
    layers: layers.filter(isDrawableLayer).map(toRuntimeSceneLayer),
    lighting: normalizeSceneLightingConfig(lighting),
    display_type: readOneOf(displayType, SCENE_DISPLAY_TYPES, 'contain'),
    animated: false,
  }
}

function isDrawableLayer(layer: unknown): layer is SceneLayerDefinition {
  // The path is trimmed first, so one made of blanks counts as missing.
  return isRecord(layer) && readTrimmed(layer.assetPath) !== ''
}

function sceneRenderAbortError(signal: AbortSignal): Error {
  // An abort reason may be any value. An Error is passed on unchanged, so the caller can recognise
  // its own; anything else, such as a string, is replaced by an AbortError.
  return signal.reason instanceof Error ? signal.reason : new DOMException('场景预览已取消', 'AbortError')
}
