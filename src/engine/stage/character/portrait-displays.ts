import { differentialHooksOf, lipSyncSourceOf } from '@engine/portraits/game-hooks'
import {
  createDifferentialPortraitDisplay,
  createLive2DPortraitDisplay,
  createSpinePortraitDisplay,
} from '@engine/portraits/runtimes'
import type { PortraitSources } from '@engine/types/portrait'
import type { LipSyncSource, PortraitDisplay } from '@engine/types/portrait-display'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterStage } from './character-stage'
import { cautionLog } from './log'

/** One transparent pixel: the address of a dynamic portrait that has none, and the texture under every one. */
export const TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI =
  'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAICRAEAOw=='

export function isModelPortrait({ differential, spine, live2d }: PortraitSources): boolean {
  return !differential && Boolean(spine ?? live2d)
}

export function isDynamicPortrait({ differential, spine, live2d }: PortraitSources): boolean {
  return Boolean(differential ?? spine ?? live2d)
}

/** Empty when the record shows nothing. */
export function resolvePortraitAddress(sources: PortraitSources): string {
  return sources.uri?.trim() || (isDynamicPortrait(sources) ? TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI : '')
}

/** A Spine or Live2D model that cannot be loaded is logged and left out; a layered portrait fails the request. */
export async function preparePortraitDisplay(
  { engine, assets }: CharacterStage,
  id: string,
  { differential, spine, live2d }: PortraitSources,
): Promise<PortraitDisplay | undefined> {
  if (differential)
    return createDifferentialPortraitDisplay(differential, assets, differentialHooksOf(engine, differential, id))
  const lipSync = lipSyncSourceOf(engine, id)
  if (spine) {
    const details = { skeleton: spine.skeletonAssetPath, animation: spine.animationName }
    return prepareModel('Spine', details, lipSync, () => createSpinePortraitDisplay(spine, assets))
  }
  if (!live2d) return undefined
  const details = { model: live2d.modelAssetPath, motion: live2d.motionName }
  return prepareModel('Live2D', details, lipSync, () => createLive2DPortraitDisplay(live2d, assets))
}

async function prepareModel(
  kind: string,
  details: object,
  lipSync: LipSyncSource,
  create: () => Promise<PortraitDisplay>,
): Promise<PortraitDisplay | undefined> {
  try {
    const display = await create()
    display.setLipSyncSource?.(lipSync)
    return display
  } catch (error) {
    cautionLog.warn(`${kind} 立绘加载失败，隐藏原始纹理图`, { ...details, error })
    return undefined
  }
}

/** Whether the model the sprite shows can take the record's animation without anything being loaded. */
export function canUpdateInPlace(sprite: StageSprite, { differential, spine, live2d }: PortraitSources): boolean {
  if (differential) return false
  if (spine) return sprite.canUpdateSpinePresentation(spine)
  return live2d !== undefined && sprite.canUpdateLive2DPresentation(live2d)
}

/** False when the model refuses, and then nothing has changed. */
export function updateInPlace(sprite: StageSprite, { spine, live2d }: PortraitSources): boolean {
  if (spine) return sprite.updateSpinePresentation(spine)
  return live2d !== undefined && sprite.updateLive2DPresentation(live2d)
}
