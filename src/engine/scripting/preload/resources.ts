import { attempt } from '@engine/base/errors'
import { differentialPortraitAssetPaths } from '@engine/content/portrait/differential'
import { dialoguePortraitPreloadKey, portraitPreloadKey } from '@engine/portraits/portrait-keys'
import { prepareDialoguePortraitImage } from '@engine/portraits/prepared-images'
import { preparePortrait } from '@engine/portraits/prepared-portraits'
import { loadLive2DPortraitDisplay, loadSpinePortraitDisplay } from '@engine/portraits/runtimes'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PreloadResource } from '@engine/types/operation'

/** A model's key is also the one under which its prepared display is claimed. */
export function resourceKey(resource: PreloadResource): string {
  switch (resource.kind) {
    case 'texture':
      return `texture:${resource.uri}`
    case 'audio':
      return `audio:${resource.uri}`
    case 'visual-ui':
      return `visual-ui:${resource.binding}`
    case 'spine':
      return portraitPreloadKey('spine', resource.config)
    case 'live2d':
      return portraitPreloadKey('live2d', resource.config)
    case 'dialogue-portrait':
      return dialoguePortraitPreloadKey(resource.portrait)
  }
}

/** The textures that loading the resource asks of the assets server. */
export function preloadTextureURIs(resource: PreloadResource): string[] {
  if (resource.kind === 'texture') return [resource.uri]
  const layered = resource.kind === 'dialogue-portrait' ? resource.portrait.differential : undefined
  return layered ? [...differentialPortraitAssetPaths(layered)] : []
}

/** Loads a picture or a portrait. Sounds and screens have their own sub-systems and are left alone. */
export async function loadStrategyResource(
  resource: PreloadResource,
  assets: AssetsServerSystemApi,
  signal: AbortSignal,
): Promise<void> {
  signal.throwIfAborted()
  const portrait = resource.kind === 'dialogue-portrait' ? resource.portrait : undefined
  if (resource.kind === 'texture' || portrait?.differential) {
    for (const uri of preloadTextureURIs(resource)) {
      signal.throwIfAborted()
      await assets.toTexture(uri, { usage: 'preload' })
    }
    return
  }

  const key = resourceKey(resource)
  const spine = resource.kind === 'spine' ? resource.config : portrait?.spine
  const live2d = resource.kind === 'live2d' ? resource.config : portrait?.live2d
  // Trimmed as the dialogue box does, which claims the picture by its address.
  const picture = portrait?.uri?.trim()
  if (spine) await preparePortrait(assets, key, () => loadSpinePortraitDisplay(spine, assets), signal)
  else if (live2d) await preparePortrait(assets, key, () => loadLive2DPortraitDisplay(live2d, assets), signal)
  else if (picture) await prepareDialoguePortraitImage(assets, assets.getURL(picture), signal)
}

/** Tells the assets server what to keep resident. Only a hint, so a failure is of no consequence. */
export function updateTexturePreloadWindow(engine: QEVEngine, uris: readonly string[]): void {
  attempt(() => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).updateTexturePreloadWindow(uris))
}
