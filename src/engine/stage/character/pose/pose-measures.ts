import type { Rect } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import type { StageSprite } from '@engine/types/sprite'
import { type Container, Matrix } from 'pixi.js'
import { getRegisteredCharacterBase } from '../camera-bases'
import type { CharacterStage } from '../character-stage'
import { type CharacterPoseChannel, readCharacterPoseChannel } from './pose-channels'

/** What an overlay for editing poses needs to draw a character's handles. */
export interface CharacterPoseBox {
  id: string
  local: Rect
  /** From `local` to the screen. */
  matrix: Pick<Matrix, 'a' | 'b' | 'c' | 'd' | 'tx' | 'ty'>
  /** In percent of the stage, percent and degrees. */
  pose: { x: number; y: number; scale: number; rotation: number }
  cameraBound: boolean
  dynamic: boolean
}

/** Screen pixels for each unit of the base: `xx` and `yx` for a step in x, `xy` and `yy` for a step in y. */
export interface CharacterPoseProjection {
  xx: number
  xy: number
  yx: number
  yy: number
}

const IDENTITY_PROJECTION: Readonly<CharacterPoseProjection> = { xx: 1, xy: 0, yx: 0, yy: 1 }
const PROBE_STEP = 100
/** The size of the transparent picture that stands in for a model that could not be loaded. */
const PLACEHOLDER_PX = 1

/** From back to front. */
export function listCharacterPoseBoxes(stage: CharacterStage): CharacterPoseBox[] {
  return stage.layer
    .getSpriteList()
    .map((sprite, index) => ({ sprite, order: sprite.rawSprite.parent?.getChildIndex(sprite.rawSprite) ?? index }))
    .sort((a, b) => a.order - b.order)
    .flatMap(({ sprite }) => readCharacterPoseBox(stage, sprite) ?? [])
}

/** Returns undefined for a character that cannot be seen or measured. */
function readCharacterPoseBox(stage: CharacterStage, sprite: StageSprite): CharacterPoseBox | undefined {
  // A model that is being torn down may fail to tell its bounds.
  return unlessFailing(() => measureBox(stage, sprite))
}

/** Found by moving the character and putting it back, so that it holds for every camera. */
export function measureCharacterPoseProjection(stage: CharacterStage, id: string): CharacterPoseProjection {
  const sprite = stage.getSprite(id)
  const base = stage.isCameraBound(id) ? getRegisteredCharacterBase(stage, id) : undefined
  if (!sprite || !base) return { ...IDENTITY_PROJECTION }

  const originAt = (stepX: number, stepY: number) => {
    stage.director.setCharacterBase(id, { baseX: base.baseX + stepX, baseY: base.baseY + stepY })
    return sprite.rawSprite.toGlobal({ x: 0, y: 0 })
  }
  const across = originAt(PROBE_STEP, 0)
  const down = originAt(0, PROBE_STEP)
  const rest = originAt(0, 0)
  const projection = {
    xx: (across.x - rest.x) / PROBE_STEP,
    xy: (down.x - rest.x) / PROBE_STEP,
    yx: (across.y - rest.y) / PROBE_STEP,
    yy: (down.y - rest.y) / PROBE_STEP,
  }
  return Object.values(projection).every(Number.isFinite) ? projection : { ...IDENTITY_PROJECTION }
}

function measureBox(stage: CharacterStage, sprite: StageSprite): CharacterPoseBox | undefined {
  const { id, rawSprite } = sprite
  if (!isVisibleInWorld(rawSprite)) return undefined
  const { x, y, width, height } = rawSprite.getLocalBounds()
  if (![x, y, width, height].every(Number.isFinite) || Math.min(width, height) <= PLACEHOLDER_PX) return undefined

  const { a, b, c, d, tx, ty } = rawSprite.getGlobalTransform(new Matrix(), false)
  const { screenWidth, screenHeight } = stage.metrics
  const read = (channel: CharacterPoseChannel) => readCharacterPoseChannel(stage, sprite, channel)
  return {
    id,
    local: { x, y, width, height },
    matrix: { a, b, c, d, tx, ty },
    pose: {
      x: (read('x') / screenWidth) * 100,
      y: (read('y') / screenHeight) * 100,
      scale: read('scale') * 100,
      rotation: (read('rotation') * 180) / Math.PI,
    },
    cameraBound: stage.isCameraBound(id),
    dynamic: sprite.isDynamicDisplay(),
  }
}

function isVisibleInWorld({ visible, parent }: Container): boolean {
  return visible && (!parent || isVisibleInWorld(parent))
}
