// What the shared code asks of a Spine runtime. The classes of versions 3.8 and 4.3 both fit these shapes.
import type { PortraitRect, SpinePortraitConfig } from '@engine/types/portrait'
import type { Container } from 'pixi.js'

export interface SpineSkeletonData {
  version: string | null
  slots: readonly { name: string }[]
  skins: readonly {
    name: string
    /** Version 4.3 calls an entry's name its placeholder. */
    getAttachments(): ({ slotIndex: number; name: string } | { slotIndex: number; placeholder: string })[]
  }[]
  animations: readonly { name: string }[]
}

interface SpineTrackEntry {
  animation: { name: string; duration: number } | null
  loop: boolean
  trackTime: number
  timeScale: number
  mixDuration: number
  mixingFrom: SpineTrackEntry | null
}

export interface SpineAnimationState {
  readonly data: { defaultMix: number }
  readonly tracks: readonly (SpineTrackEntry | null | undefined)[]
  setAnimation(trackIndex: number, animationName: string, loop: boolean): SpineTrackEntry
  setEmptyAnimation(trackIndex: number, mixDuration: number): unknown
  clearTrack(trackIndex: number): void
  apply(skeleton: unknown): boolean
}

export interface SpineSlot {
  getAttachment(): object | null
  setAttachment(attachment: object | null): void
}

export interface SpineSkeletonAccess {
  findSlot(slotName: string): SpineSlot | null | undefined
  /** From the current skin, else the default one. Throws for a slot that does not exist. */
  getAttachment(slotName: string, attachmentName: string): object | null | undefined
}

/** One posed and drawn skeleton, in the runtime of its version. */
export interface SpineFigure {
  readonly view: Container
  readonly state: SpineAnimationState
  readonly skeleton: SpineSkeletonAccess
  /** Physics goes on moving a skeleton whose animations have ended. */
  readonly hasPhysics: boolean
  /** Also puts the slots into their setup pose. */
  setSkin(skinName: string | undefined): void
  update(elapsedSeconds: number): void
  measure(config: SpinePortraitConfig): PortraitRect
  setTint(color: number): void
  destroy(): void
}

/** A loaded set of files, which all its figures share. */
export interface SpineModel {
  readonly data: SpineSkeletonData
  createFigure(): SpineFigure
}
