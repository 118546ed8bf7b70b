import { attempt } from '@engine/base/errors'
import { QEVObjectType } from '@engine/types/kinds'
import type { StageSprite } from '@engine/types/sprite'
import { QEVSprite } from '../../sprite/qev-sprite'
import type { Appearance } from '../appearance'
import { computeCharacterLayoutBase, resolveCameraContext } from '../camera-bases'
import type { CharacterParts } from '../character-parts'
import type { CharacterStage } from '../character-stage'
import { log } from '../log'
import { hasCharacterCustomPosition } from '../pose/pose-request'
import { runInBackground } from '../run-in-background'
import { applyCharacterPosition, applyCharacterSize } from '../sprite-layout'
import { prepareCharacterSpriteForStageEntry, stageAtBase, syncStageCharacter } from '../stage-sync'
import type { ShowRequest } from './show-request'

export async function showNewCharacter(parts: CharacterParts, request: ShowRequest, appearance: Appearance) {
  const { stage } = parts
  const sprite = createSprite(stage, request.id, appearance)
  try {
    dress(parts, request, sprite, appearance)
    await enter(parts, request, sprite)
  } finally {
    if (!stage.holds(sprite))
      attempt(
        () => discard(sprite),
        (error) => log.warn('清理未接管角色 Sprite 失败', error),
      )
  }
}

function createSprite({ engine, layer }: CharacterStage, id: string, { textures }: Appearance): StageSprite {
  const sampling = engine.getConfig().graphicsRendering?.imageSampling
  const resolution = layer.getRenderResolution() ?? layer.getEffectResolution()
  return new QEVSprite(id, QEVObjectType.Character, textures[0], sampling, resolution)
}

function dress(
  { stage, styles, poses }: CharacterParts,
  { data, pose }: ShowRequest,
  sprite: StageSprite,
  appearance: Appearance,
): void {
  appearance.installOn(sprite)
  applyCharacterSize(stage, sprite, data)
  if (data.position) applyCharacterPosition(stage, sprite, data.position)
  if (data.anchor) sprite.anchor = data.anchor
  sprite.setHorizontalFlip(data.flipX === true)
  styles.applyInitial(sprite, data.initialStyle)
  poses.applyToNewSprite(sprite, pose)
}

async function enter({ stage, motion }: CharacterParts, request: ShowRequest, sprite: StageSprite): Promise<void> {
  const { id, data } = request
  const animated = data.animated !== false
  const context = resolveCameraContext(stage, id, data)
  if (animated && context.cameraBound) return motion.enterThroughCamera(sprite, data)

  if (context.cameraBound && hasCharacterCustomPosition(request.pose)) {
    // A pose names a base, as it does for an animated entry. Read as a screen place, a load would shift it by the camera.
    stageAtBase(stage, sprite, computeCharacterLayoutBase(sprite), context)
  } else prepareCharacterSpriteForStageEntry(stage, sprite, data)

  const entrance = motion.enterThroughSlot(sprite, data)
  stage.refreshPoseLayerOrder()
  syncStageCharacter(stage, sprite, data)
  if (data.entryMotion?.waitForComplete === true) await entrance
  else runInBackground(entrance, '立绘添加异步流程失败')
}

function discard(sprite: StageSprite): void {
  sprite.rawSprite.removeFromParent()
  sprite.dispose()
}
