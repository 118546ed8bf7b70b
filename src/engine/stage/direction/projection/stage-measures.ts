import type { Rect } from '@engine/base/coordinates'
import type { StageMetrics } from '@engine/content/stage/design-scale'
import { computeRealCameraBackgroundFloor, resolveRealCameraLayerDepth } from '@engine/content/stage/real-camera'
import type { RealCameraCoverLayer, RealCameraSubject } from '@engine/types/camera'
import type { StageSprite } from '@engine/types/sprite'
import type { SnapshotBusApi, StageCharacter } from '@engine/types/stage'
import type { Container } from 'pixi.js'
import { type CharacterProjection, forgetUnlisted, restingScale } from './character-projection'
import { isCharacterPlaceholder, layerOffsetPx, type SceneProjection } from './scene-projection'

const SUBJECT_BOUNDS_RELOCK_RATIO = 0.25
const COVER_TOLERANCE_PX = 1

interface SubjectBoundsLock {
  displayObject: Container
  key: string
  bounds: Rect
}

/** Measures characters and scene layers for those who aim the camera at them. */
export class StageMeasures {
  private readonly locks = new Map<string, SubjectBoundsLock>()

  constructor(
    private readonly bus: SnapshotBusApi,
    private readonly scene: SceneProjection,
    private readonly characters: CharacterProjection,
  ) {}

  /** As the character is drawn now, camera included. */
  displayBounds(id: string): Rect | undefined {
    const object = this.characters.getSprite(id)?.rawSprite
    return object && isShown(object) ? usableBounds(() => object.getBounds()) : undefined
  }

  subject(id: string): RealCameraSubject | undefined {
    const character = this.bus.get().characters.find((listed) => listed.id === id)
    const base = this.characters.getBase(id)
    const sprite = this.characters.getSprite(id)
    if (!character || !base || !sprite) return undefined
    const bounds = this.lockedSubjectBounds(character, sprite)
    if (!bounds) return undefined
    const scale = restingScale(character, sprite)
    const [top, bottom] = span(base.baseY, bounds.y, bounds.height, base.baseScaleY * scale)
    const centerX = base.baseX + (bounds.x + bounds.width / 2) * base.baseScaleX * scale
    return { centerX, top, bottom, depth: character.cameraDistance }
  }

  /** Layers of the last scene count too for as long as they are on screen: the next one may still be loading. */
  coverLayers(metrics: StageMetrics, backgroundDepth: number, stageDepth?: number): RealCameraCoverLayer[] {
    const { screenWidth: width, screenHeight: height } = metrics
    if (width <= 0 || height <= 0) return []
    const { scene, characters } = this.bus.get()
    const floor = computeRealCameraBackgroundFloor(characters, stageDepth)
    const measured = new Set<StageSprite>()
    return [...scene.layers, ...scene.leavingLayers].flatMap((layer) => {
      if (isCharacterPlaceholder(layer)) return []
      const sceneId = layer.ownerSceneId ?? scene.id
      const base = this.scene.getBase(sceneId, layer.id)
      const sprite = this.scene.getSprite(sceneId, layer.id)
      // One that recurs in the next scene is drawn as that one has it.
      if (!sprite || measured.has(sprite)) return []
      measured.add(sprite)
      // A layer of particles has no edge to hide, and its bounds are wherever they happen to be.
      const bounds = sprite.isDynamicDisplay() ? undefined : localBounds(sprite)
      if (!base || !bounds) return []
      const x = base.baseX + layerOffsetPx(layer.offsetXPercent, width)
      const y = base.baseY + layerOffsetPx(layer.offsetYPercent, height)
      const [left, right] = span(x, bounds.x, bounds.width, base.baseScaleX)
      const [top, bottom] = span(y, bounds.y, bounds.height, base.baseScaleY)
      if (Math.max(left, top, width - right, height - bottom) > COVER_TOLERANCE_PX) return []
      return { left, top, right, bottom, depth: resolveRealCameraLayerDepth(layer.distance, backgroundDepth, floor) }
    })
  }

  keepLocksOf(characters: readonly StageCharacter[]): void {
    forgetUnlisted(this.locks, characters)
  }

  /** An animated portrait changes its bounds with every breath; framing by those would make the camera tremble. */
  private lockedSubjectBounds(character: StageCharacter, sprite: StageSprite): Rect | undefined {
    const lock = this.locks.get(character.id)
    const bounds = localBounds(sprite)
    if (!bounds) return lock?.bounds
    const displayObject = sprite.rawSprite
    const key = `${character.assetPath}|${character.expression}`
    const isSamePicture = lock?.displayObject === displayObject && lock.key === key
    if (isSamePicture && !subjectHeightChanged(lock.bounds, bounds)) return lock.bounds
    this.locks.set(character.id, { displayObject, key, bounds })
    return bounds
  }
}

function subjectHeightChanged(locked: Rect, fresh: Rect): boolean {
  const tolerance = locked.height * SUBJECT_BOUNDS_RELOCK_RATIO
  return Math.abs(fresh.height - locked.height) > tolerance || Math.abs(fresh.y - locked.y) > tolerance
}

/** The two ends of a local stretch on the stage, the smaller first even under a flip. */
function span(origin: number, start: number, length: number, scale: number): [number, number] {
  const a = origin + start * scale
  const b = origin + (start + length) * scale
  return a <= b ? [a, b] : [b, a]
}

function isShown(object: Container | null): boolean {
  return !object || (object.visible && isShown(object.parent))
}

function localBounds(sprite: StageSprite | undefined): Rect | undefined {
  const bounds = sprite && usableBounds(() => sprite.rawSprite.getLocalBounds())
  if (!bounds) return undefined
  // A dynamic portrait is anchored by its pivot, which local bounds leave out.
  const { pivot } = sprite.rawSprite
  return { ...bounds, x: bounds.x - pivot.x, y: bounds.y - pivot.y }
}

/** A copy, as the renderer reuses its record. A portrait runtime that is loading or being torn down may throw. */
function usableBounds(measure: () => Rect): Rect | undefined {
  try {
    const { x, y, width, height } = measure()
    return [x, y, width, height].every(Number.isFinite) && width > 1 && height > 1 ? { x, y, width, height } : undefined
  } catch {
    return undefined
  }
}
