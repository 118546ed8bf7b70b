import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import type { StageSprite } from '@engine/types/sprite'
import type { LayerBase } from '@engine/types/stage'
import { BaseShift, isBaseField } from './base-shift'
import { ANIMATED_FIELDS, type AnimatedField, type FieldValues } from './keyframes'

/** The stage director's record of where a sprite stands with no camera. Only sprites that the camera moves have one. */
interface BaseAccess {
  get(): LayerBase | undefined
  set(patch: Partial<LayerBase>): void
}

/**
 * A sprite as an animation sees it. Position and scale of a sprite that the camera moves are those of its base:
 * what it displays includes the camera, and the next projection would overwrite it.
 */
export class AnimationTarget {
  private readonly shift = new BaseShift()

  constructor(
    readonly sprite: StageSprite,
    readonly isOnStage: () => boolean = () => !sprite.rawSprite.destroyed,
    private readonly base?: BaseAccess,
  ) {}

  read(): Record<AnimatedField, number> {
    const { x, y, width, height, alpha, scaleX, scaleY, rotation } = this.sprite
    const values = { x, y, width, height, alpha, scaleX, scaleY, rotation }
    const base = this.base?.get()
    if (base) {
      values.x = base.baseX
      values.y = base.baseY
      values.scaleX = base.baseScaleX
      values.scaleY = base.baseScaleY
    } else this.shift.note(this.sprite)
    return values
  }

  /** Asks for the base each time: a camera move may bind a character while it is being animated. */
  write(values: FieldValues): void {
    const base = this.base?.get()
    let movesBase = false
    for (const field of ANIMATED_FIELDS) {
      const value = values[field]
      if (value === undefined) continue
      if (base && isBaseField(field)) movesBase = true
      else this.sprite[field] = value
    }
    if (!base) this.shift.note(this.sprite)
    if (!base || !movesBase) return
    if (this.shift.awaitsBase) this.shift.join(base)
    this.base?.set(this.shift.toBase(values))
  }

  /** A size is a scale by another name, so with a base it has to go there too. */
  sizesAsScales(values: FieldValues): FieldValues {
    const base = this.base?.get()
    if (!base) return values
    const { width, height, ...converted } = values
    const { sprite } = this
    const picture = sprite.intrinsicBounds()
    if (width !== undefined && picture.width > 0) {
      converted.scaleX ??= (width / picture.width) * (base.baseScaleX < 0 ? -1 : 1)
    }
    if (height !== undefined && picture.height > 0) {
      converted.scaleY ??= (height / picture.height) * (base.baseScaleY < 0 ? -1 : 1)
    }
    return converted
  }
}

/** `target` is missing when no such sprite is on stage. */
export function findAnimationTarget(
  engine: QEVEngine,
  id: string,
  objectType: QEVObjectType,
  sceneId: string | undefined,
): { spriteId: string; target?: AnimationTarget } {
  const isCharacter = objectType === QEVObjectType.Character
  const owner = sceneId || QEV_DEFAULT_SCENE_ID
  const layer = engine.getRenderLayer(isCharacter ? QEVRenderLayers.NormalCharacter : QEVRenderLayers.Scene)
  const spriteId = isCharacter ? id : QEV_SPRITE_ID_WITH_SCENE(owner, id)
  const sprite = layer.getSprite(spriteId)
  if (!sprite) return { spriteId }

  const isOnStage = () => layer.getSprite(spriteId) === sprite
  const base = isCharacter ? characterBase(engine, id) : layerBase(engine, owner, id)
  return { spriteId, target: new AnimationTarget(sprite, isOnStage, base) }
}

function characterBase(engine: QEVEngine, id: string): BaseAccess {
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  return { get: () => director.getCharacterBase(id), set: (patch) => director.setCharacterBase(id, patch) }
}

function layerBase(engine: QEVEngine, sceneId: string, layerId: string): BaseAccess {
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  return {
    get: () => director.getLayerBase(sceneId, layerId),
    set: (patch) => director.setLayerBase(sceneId, layerId, patch),
  }
}
