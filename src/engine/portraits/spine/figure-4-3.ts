import type { PortraitRect, SpinePortraitConfig } from '@engine/types/portrait'
import { type SkeletonData, SkinsAndAnimationBoundsProvider, Spine } from './library'
import type { SpineAnimationState, SpineFigure, SpineSkeletonAccess } from './types'

export class Spine43Figure implements SpineFigure {
  readonly view: Spine
  readonly state: SpineAnimationState
  readonly skeleton: SpineSkeletonAccess
  readonly hasPhysics: boolean

  constructor(skeletonData: SkeletonData) {
    this.view = new Spine({ skeletonData, autoUpdate: false })
    const { skeleton, state } = this.view
    this.state = state
    this.skeleton = {
      findSlot: (slotName) => skeleton.findSlot(slotName)?.pose,
      getAttachment: (slotName, attachmentName) => skeleton.getAttachment(slotName, attachmentName),
    }
    this.hasPhysics = skeleton.physics.length > 0
  }

  setSkin(skinName: string | undefined): void {
    const { skeleton } = this.view
    skeleton.setSkin(skinName ? skeleton.data.findSkin(skinName) : null)
    skeleton.setupPoseSlots()
    // The library keeps triangles by the attachment's name, which the different meshes of two skins may share.
    Object.assign(this.view, { attachmentCacheData: skeleton.slots.map(() => Object.create(null)) })
  }

  update(elapsedSeconds: number): void {
    this.view.update(elapsedSeconds)
  }

  /** The frame that the main animation stays within. */
  measure({ animationName, skinName }: SpinePortraitConfig): PortraitRect {
    this.view.boundsProvider = new SkinsAndAnimationBoundsProvider(animationName || null, skinName ? [skinName] : [])
    const { x, y, width, height } = this.view.bounds
    return { x, y, width, height }
  }

  /** Multiplies like the skeleton's colour, but also shows on a figure that is not being updated. */
  setTint(color: number): void {
    this.view.tint = color
  }

  destroy(): void {
    this.view.destroy({ children: true })
  }
}
