import { finiteOr } from '@engine/base/numbers'
import {
  stageAnimationTrackValueFromSprite,
  stageAnimationTrackValueToSprite,
} from '@engine/content/stage/clip-sampling'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import type { StageSprite } from '@engine/types/sprite'
import type { LayerBase, StageCharacter, StageDirectorApi } from '@engine/types/stage'
import type { SpriteTarget, StageAnimationSpriteProperty } from '@engine/types/stage-clip'
import { BaseShift } from '../../base-shift'
import { withTwins } from '../../keyframes'
import { getStageAnimationSprite } from '../targets'

type SpriteValues = Record<StageAnimationSpriteProperty, number | undefined>

const NO_VALUES: Readonly<SpriteValues> = {
  x: undefined,
  y: undefined,
  scaleX: undefined,
  scaleY: undefined,
  alpha: undefined,
  rotation: undefined,
  width: undefined,
  height: undefined,
}

/**
 * A character or scene layer as a clip sees it. It collects the values of one frame and writes them together.
 * Position and size of a sprite that the camera moves go to its base, because the next projection overwrites the sprite.
 */
export class ClipSprite {
  private readonly director: StageDirectorApi
  private sprite?: StageSprite
  private hasLeftScene = false
  private readonly initial = { ...NO_VALUES }
  private readonly values = { ...NO_VALUES }
  private hasValues = false
  /** What others have taken over. */
  private readonly givenUp = new Set<StageAnimationSpriteProperty>()
  private readonly shift = new BaseShift()
  /** The list for which `isListed` was worked out. */
  private listedAmong?: readonly StageCharacter[]
  private isListed = false

  constructor(
    private readonly engine: QEVEngine,
    private readonly target: SpriteTarget,
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    this.findSprite()
  }

  get isPresent(): boolean {
    return this.sprite !== undefined
  }

  findSprite(): void {
    const found = getStageAnimationSprite(this.engine, this.target)
    this.sprite = this.hasLeftScene && found !== this.sprite ? undefined : found
  }

  /** A layer that comes under the same id belongs to another scene, unless it is in one of the `others`. */
  leaveScene(others: ReadonlySet<string | undefined>): void {
    const { target } = this
    if (target.kind === 'sceneLayer') this.hasLeftScene = !others.has(target.sceneId ?? QEV_DEFAULT_SCENE_ID)
  }

  /** The value on stage in the clip's units, without the camera and without the sign of a flip. */
  read(property: StageAnimationSpriteProperty): number {
    const { sprite } = this
    const base = this.readBase()
    switch (property) {
      case 'x':
        return finiteOr(base?.baseX ?? sprite?.x, 0)
      case 'y':
        return finiteOr(base?.baseY ?? sprite?.y, 0)
      case 'scaleX': {
        const scaleX = finiteOr(base?.baseScaleX ?? sprite?.scaleX, 1)
        return this.isFlipped() === undefined ? scaleX : Math.abs(scaleX)
      }
      case 'scaleY':
        return finiteOr(base?.baseScaleY ?? sprite?.scaleY, 1)
      case 'width':
        return Math.abs(this.read('scaleX')) * (sprite?.intrinsicBounds().width ?? 0)
      case 'height':
        return Math.abs(this.read('scaleY')) * (sprite?.intrinsicBounds().height ?? 0)
      case 'alpha':
      case 'rotation':
        return stageAnimationTrackValueFromSprite(property, finiteOr(sprite?.[property], 0))
    }
  }

  /** Reads the value and keeps it for `restore`. */
  capture(property: StageAnimationSpriteProperty): number {
    const value = this.read(property)
    if (this.sprite && !this.hasBase()) this.shift.note(this.sprite)
    this.initial[property] = value
    return value
  }

  set(property: StageAnimationSpriteProperty, value: number): void {
    if (this.givenUp.has(property)) return
    this.values[property] = value
    this.hasValues = true
  }

  /** Leaves these to others for good. */
  giveUp(properties: Iterable<StageAnimationSpriteProperty>): void {
    for (const property of withTwins(properties)) this.givenUp.add(property)
  }

  /** The value that was set since the last `write`. */
  pending(property: StageAnimationSpriteProperty): number | undefined {
    return this.values[property]
  }

  write(): void {
    if (!this.hasValues) return
    this.hasValues = false
    this.writeValues(this.values)
    Object.assign(this.values, NO_VALUES)
  }

  restore(): void {
    this.writeValues(this.initial)
  }

  private writeValues({ x, y, scaleX, scaleY, width, height, alpha, rotation }: SpriteValues): void {
    const { sprite } = this
    if (!sprite) return
    if (alpha !== undefined) sprite.alpha = alpha
    if (rotation !== undefined) sprite.rotation = stageAnimationTrackValueToSprite('rotation', rotation)
    if (width !== undefined) scaleX = scaleForSize(width, sprite.intrinsicBounds().width, scaleX ?? this.read('scaleX'))
    if (height !== undefined) {
      scaleY = scaleForSize(height, sprite.intrinsicBounds().height, scaleY ?? this.read('scaleY'))
    }
    if (scaleX !== undefined) scaleX = this.withFlip(scaleX)
    if ((x ?? y ?? scaleX ?? scaleY) === undefined) return

    if (this.hasBase()) {
      if (this.shift.awaitsBase) this.shift.join(this.readBase())
      this.writeBase(this.shift.toBase({ x, y, scaleX, scaleY }))
      return
    }
    if (x !== undefined) sprite.x = x
    if (y !== undefined) sprite.y = y
    if (scaleX !== undefined) sprite.scaleX = scaleX
    if (scaleY !== undefined) sprite.scaleY = scaleY
    this.shift.note(sprite)
  }

  /** Undefined for a scene layer, whose scale takes the sign that the clip gives it. */
  private isFlipped(): boolean | undefined {
    return this.target.kind === 'character' ? (this.target.flipX ?? this.sprite?.isHorizontallyFlipped()) : undefined
  }

  private withFlip(scaleX: number): number {
    const isFlipped = this.isFlipped()
    return isFlipped === undefined ? scaleX : Math.abs(scaleX) * (isFlipped ? -1 : 1)
  }

  /** Asked at every write: a camera move may bind a character while the clip plays. */
  private hasBase(): boolean {
    if (this.target.kind === 'sceneLayer') return true
    const { characters } = this.director.getSnapshot()
    if (characters !== this.listedAmong) {
      const { characterId } = this.target
      this.listedAmong = characters
      this.isListed = characters.some(({ id }) => id === characterId)
    }
    return this.isListed
  }

  private readBase(): LayerBase | undefined {
    const { target, director } = this
    if (target.kind === 'sceneLayer') return director.getLayerBase(target.sceneId, target.layerId)
    return this.hasBase() ? director.getCharacterBase(target.characterId) : undefined
  }

  private writeBase(patch: Partial<LayerBase>): void {
    const { target, director } = this
    if (target.kind === 'sceneLayer') director.setLayerBase(target.sceneId, target.layerId, patch)
    else director.setCharacterBase(target.characterId, patch)
  }
}

/** Keeps the sign of `scale`, and all of it for a picture without a size. */
function scaleForSize(size: number, pictureSize: number, scale: number): number {
  return pictureSize > 0 ? (size / pictureSize) * (scale < 0 ? -1 : 1) : scale
}
