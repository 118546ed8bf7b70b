import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { getCharacterStyleScale, resolveCharacterCameraTransform } from '@engine/content/stage/character-camera'
import type { FollowCameraInput } from '@engine/content/stage/follow-camera'
import {
  isRealCameraActive,
  projectRealCameraPoint,
  type RealCameraProjection,
  resolveRealCameraView,
} from '@engine/content/stage/real-camera'
import { type QEVEngine, QEVRenderLayers } from '@engine/types/engine'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase, CharacterDepthSlot, StageCharacter, StageCharacterFocus } from '@engine/types/stage'
import { isPortraitSpatialFocusActive } from '../stage-character-focus'
import { applyDepthOfField, resolveDepthOfField, resolveRealCameraDepthOfField } from './depth-of-field'
import { CharacterDepthOrder } from './depth-order'
import { baseOf, patchBase, place } from './placement'

type RealCameraInput = FollowCameraInput['realCamera']

/** Deletes what is kept for characters that are no longer bound to the camera. */
export function forgetUnlisted(byId: Map<string, unknown>, characters: readonly StageCharacter[]): void {
  for (const id of byId.keys()) {
    if (!isListed(id, characters)) byId.delete(id)
  }
}

function isListed(id: string, characters: readonly StageCharacter[]): boolean {
  for (const character of characters) {
    if (character.id === id) return true
  }
  return false
}

/** Keeps the bases of the camera-bound characters, and places and orders their sprites by base, focus and camera. */
export class CharacterProjection {
  private readonly bases = new Map<string, CharacterBase>()
  private readonly depthOrder = new CharacterDepthOrder()
  private readonly point: RealCameraProjection = { x: 0, y: 0, scale: 1, fade: 1 }

  constructor(private readonly engine: QEVEngine) {}

  getSprite(id: string): StageSprite | undefined {
    return this.engine.getRenderLayer(QEVRenderLayers.NormalCharacter).getSprite(id)
  }

  getSprites(): readonly StageSprite[] {
    return this.engine.getRenderLayer(QEVRenderLayers.NormalCharacter).getSpriteList()
  }

  getBase(id: string): CharacterBase | undefined {
    const base = this.bases.get(id)
    return base && { ...base }
  }

  writeBase(id: string, patch: Partial<CharacterBase>): void {
    this.bases.set(id, patchBase(this.bases.get(id) ?? this.adopt(id, this.getSprite(id)), patch))
  }

  /** Takes the sprite's present placement for the character's base. */
  adopt(id: string, sprite: StageSprite | undefined): CharacterBase {
    const base = baseOf(sprite, getCharacterStyleScale(sprite))
    this.bases.set(id, base)
    return base
  }

  getDepthSlots(): CharacterDepthSlot[] {
    return this.depthOrder.slots()
  }

  /** Also forgets the bases of characters that are no longer bound. */
  project(input: FollowCameraInput): void {
    this.depthOrder.begin()
    if (input.characters.length > 0) this.placeCharacters(input)
    this.depthOrder.apply()
    forgetUnlisted(this.bases, input.characters)
  }

  clear(): void {
    this.bases.clear()
  }

  private placeCharacters(input: FollowCameraInput): void {
    const { camera, portraitCamera, realCamera, characters, designScale } = input
    const isTargeted = camera.targets.includes('characters')
    const view = isRealCameraActive(realCamera)
      ? resolveRealCameraView(realCamera, camera, 'characters', input.screenWidth, input.screenHeight, designScale)
      : undefined
    const depthOfField = view
      ? resolveRealCameraDepthOfField(camera, realCamera, isTargeted)
      : resolveDepthOfField(camera, portraitCamera, isTargeted, true)
    const ordersByDepth = isOrderedByDepth(input)
    // Resolved once at distance 1 for everybody; only the zoom depends on the focus.
    const flat = resolveCharacterCameraTransform(camera, 1, undefined, designScale, portraitCamera)
    const zoomWithoutPortraitCamera = resolveCharacterCameraTransform(camera, 1).zoom

    for (const character of characters) {
      const sprite = this.getSprite(character.id)
      if (!sprite) continue
      const { focus } = character
      const base = this.bases.get(character.id) ?? this.adopt(character.id, sprite)
      const distance = view ? character.cameraDistance : (focus?.focusDistance ?? character.cameraDistance)
      const { point } = this
      if (view) {
        projectRealCameraPoint(base.baseX, base.baseY, distance, view, point)
      } else {
        point.x = base.baseX + flat.offset.x / distance
        point.y = base.baseY + flat.offset.y / distance
        point.scale = !focus || focus.cameraZoomAffectsScale ? flat.zoom : zoomWithoutPortraitCamera
        point.fade = 1
      }
      const scale = restingScale(character, sprite) * point.scale
      if (sprite.getCameraFade() !== point.fade) sprite.setCameraFade(point.fade)
      place(sprite, point.x, point.y, base.baseScaleX * scale, base.baseScaleY * scale)
      applyDepthOfField(sprite, depthOfField, distance)
      requestRenderInvalidation(sprite.rawSprite)
      if (ordersByDepth && !sprite.isLeaving) {
        const depth = sortingFocusDistance(realCamera, focus) ?? character.cameraDistance
        this.depthOrder.add(character, sprite.rawSprite, depth, sprite.getCharacterPoseLayer())
      }
    }
  }
}

/** What a character's base scale is multiplied by with the camera at rest. */
export function restingScale(character: StageCharacter, sprite: StageSprite): number {
  return getCharacterStyleScale(sprite) * (character.focus?.focusScale ?? 1)
}

/** The real camera's glide back to rest is cut in a skip or a load, so it must have no say in an order that lasts. */
function isSortedByRealCamera(realCamera: RealCameraInput): boolean {
  return isRealCameraActive(realCamera) && !realCamera.isReturning
}

/** The distance of the focus, where that sorts the character in place of its own. */
export function sortingFocusDistance(realCamera: RealCameraInput, focus?: StageCharacterFocus): number | undefined {
  return isSortedByRealCamera(realCamera) ? undefined : focus?.focusDistance
}

/** Whether some camera sees the characters in depth, and so sorts those that are bound to it. */
export function isOrderedByDepth({
  camera,
  portraitCamera,
  realCamera,
  characters,
}: Pick<FollowCameraInput, 'camera' | 'portraitCamera' | 'realCamera'> & {
  characters: readonly Pick<StageCharacter, 'focus'>[]
}): boolean {
  if (isSortedByRealCamera(realCamera) || camera.targets.includes('characters')) return true
  return (
    portraitCamera.targets.includes('characters') && characters.some(({ focus }) => isPortraitSpatialFocusActive(focus))
  )
}
