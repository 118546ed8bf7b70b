import { attempt } from '@engine/base/errors'
import { differentialPortraitAssetPaths } from '@engine/content/portrait/differential'
import { distinctBy } from '@engine/content/portrait/members'
import { dialoguePortraitPreloadKey, portraitPreloadKey } from '@engine/portraits/portrait-keys'
import { prepareDialoguePortraitImage } from '@engine/portraits/prepared-images'
import { preparePortrait } from '@engine/portraits/prepared-portraits'
import { loadLive2DPortraitDisplay, loadSpinePortraitDisplay } from '@engine/portraits/runtimes'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPNode, OPType, type PreloadResource } from '@engine/types/operation'
import { throwIfAborted } from '../runtime/run-cycle'
import { logPreloadFailure } from './log'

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

/** Up to `count` nodes from the start, but none from the next loading strategy on: those are its to preload. */
export function nodesAhead(list: readonly OPNode[], startIndex: number, count = list.length): OPNode[] {
  const start = Math.max(0, startIndex)
  const nodes = list.slice(start, start + count)
  const nextStrategy = nodes.findIndex((node) => node.type === OPType.OP_LoadingStrategy)
  return nextStrategy < 0 ? nodes : nodes.slice(0, nextStrategy)
}

export function collectTextureURIs(nodes: readonly OPNode[]): string[] {
  return [...new Set(nodes.flatMap((node) => node.getPreloadURIs()))].filter(Boolean)
}

/** Arms are not entered: the script would wait for ways it may never take, and the chosen one looks ahead itself. */
export function collectLoadingStrategyResources(
  list: readonly OPNode[],
  startIndex: number,
  lookahead: number,
  engine: QEVEngine,
): PreloadResource[] {
  const resources: PreloadResource[] = []
  for (const node of nodesAhead(list, startIndex, lookahead)) {
    attempt(() => resources.push(...node.getPreloadResources(engine)), logPreloadFailure)
  }
  return distinctBy(resources, resourceKey)
}

/** Loads a picture or a portrait. Sounds and screens have their own sub-systems and are left alone. */
export async function loadStrategyResource(
  resource: PreloadResource,
  assets: AssetsServerSystemApi,
  signal: AbortSignal,
): Promise<void> {
  throwIfAborted(signal)
  const portrait = resource.kind === 'dialogue-portrait' ? resource.portrait : undefined
  if (resource.kind === 'texture' || portrait?.differential) {
    for (const uri of preloadTextureURIs(resource)) {
      throwIfAborted(signal)
      await assets.toTexture(uri, { usage: 'preload' })
    }
    return
  }

  const key = resourceKey(resource)
  const spine = resource.kind === 'spine' ? resource.config : portrait?.spine
  const live2d = resource.kind === 'live2d' ? resource.config : portrait?.live2d
  if (spine) await preparePortrait(assets, key, () => loadSpinePortraitDisplay(spine, assets), signal)
  else if (live2d) await preparePortrait(assets, key, () => loadLive2DPortraitDisplay(live2d, assets), signal)
  else if (portrait?.uri) await prepareDialoguePortraitImage(assets, assets.getURL(portrait.uri), signal)
}

/** Tells the assets server what to keep resident. Only a hint, so a failure is of no consequence. */
export function updateTexturePreloadWindow(engine: QEVEngine, uris: readonly string[]): void {
  attempt(() => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).updateTexturePreloadWindow(uris))
}
