import type { Mover } from '@engine/base/mover'
import { finiteOr } from '@engine/base/numbers'
import {
  stageAnimationTrackValueFromSprite,
  stageAnimationTrackValueToSprite,
} from '@engine/content/stage/clip-sampling'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageSprite } from '@engine/types/sprite'
import type { LayerBase, StageCharacter, StageDirectorApi } from '@engine/types/stage'
import type { SpriteTarget, StageAnimationSpriteProperty } from '@engine/types/stage-clip'
import { BaseShift } from '../../base-shift'
import { getStageAnimationSprite } from '../targets'

type SpriteValues = Record<StageAnimationSpriteProperty, number | undefined>

const SHAKE = ['shake']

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
  private readonly initial = { ...NO_VALUES }
  private readonly captured = new Set<StageAnimationSpriteProperty>()
  private readonly values = { ...NO_VALUES }
  private hasValues = false
  private readonly shift = new BaseShift()
  /** The list for which `isListed` was worked out. */
  private listedAmong?: readonly StageCharacter[]
  private isListed = false

  constructor(
    private readonly engine: QEVEngine,
    private readonly target: SpriteTarget,
    private readonly mover: Mover,
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    this.findSprite()
  }

  get isPresent(): boolean {
    return this.sprite !== undefined
  }

  /** A layer that the clip itself brings anew goes on. One that the story brings stands at its own place. */
  findSprite(): void {
    const found = getStageAnimationSprite(this.engine, this.target)
    const isReplaced = found !== this.sprite
    this.sprite = found
    if (isReplaced && this.target.kind === 'sceneLayer' && this.mover.moves(this.director, 'scene')) this.takeAgain()
  }

  takeAgain(): void {
    if (this.sprite) this.mover.take(this.sprite, this.captured)
  }

  get isMoved(): boolean {
    const { sprite, mover } = this
    return sprite !== undefined && [...this.captured].some((property) => mover.moves(sprite, property))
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

  /** Takes the value over, and keeps it for `restore`. */
  capture(property: StageAnimationSpriteProperty): number {
    this.captured.add(property)
    this.takeAgain()
    const value = this.read(property)
    if (this.sprite && !this.hasBase()) this.shift.note(this.sprite)
    this.initial[property] = value
    return value
  }

  set(property: StageAnimationSpriteProperty, value: number): void {
    if (!this.sprite || !this.mover.moves(this.sprite, property)) return
    this.values[property] = value
    this.hasValues = true
  }

  /** Only the latest clip shakes a sprite. */
  shake(x: number, y: number): void {
    const { sprite, mover } = this
    if (!sprite) return
    mover.take(sprite, SHAKE)
    if (mover.moves(sprite, 'shake')) sprite.shake(x, y)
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
