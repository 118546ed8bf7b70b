/*
 * Plays a skeleton and shows it through Pixi containers. Each update advances the animation,
 * computes the pose and walks the slots in draw order, where an attachment is shown by a mesh or,
 * if it clips, by a masked group that takes in the meshes after it. These pieces are made when a
 * slot first shows them, hidden while it shows something else and kept until the figure is
 * destroyed, so switching back to an attachment builds nothing new.
 */
import { Graphics } from '@engine/application/render/vector-graphics'
import type { PortraitRect } from '@engine/types/portrait'
import { Container } from 'pixi.js'
import type { SpineFigure, SpineSkeletonAccess } from '../types'
import { AttachmentMesh } from './attachment-mesh'
import type { DrawnAttachment, Surface } from './attachments'
import {
  AnimationState,
  AnimationStateData,
  ClippingAttachment,
  MeshAttachment,
  RegionAttachment,
  Skeleton,
  type SkeletonData,
  type Slot,
  type SlotData,
  Vector2,
} from './library'

/** Holds the meshes that a clipping attachment cuts. */
class ClipGroup {
  readonly view = new Container({ sortableChildren: true })
  private readonly outline = new Graphics()
  private readonly vertices: number[] = []
  private drawnVertices: number[] = []

  constructor(
    private readonly slot: Slot,
    private readonly attachment: ClippingAttachment,
  ) {
    // As a child of the group, the outline shares the coordinates of the meshes it cuts.
    this.view.mask = this.view.addChild(this.outline)
  }

  get endSlot(): SlotData {
    return this.attachment.endSlot
  }

  follow(): void {
    const { slot, attachment, vertices } = this
    attachment.computeWorldVertices(slot, 0, attachment.worldVerticesLength, vertices, 0, 2)
    // The outline is rebuilt only when a vertex has moved. At first drawnVertices is empty, so a
    // vertex is compared with undefined and the outline gets drawn.
    if (vertices.every((value, index) => value === this.drawnVertices[index])) return
    // A copy, because the next call overwrites vertices in place.
    this.drawnVertices = [...vertices]
    this.outline.clear().poly(this.drawnVertices).fill()
  }

  destroy(): void {
    this.view.mask = null
    this.outline.destroy()
    this.view.destroy()
  }
}

type Piece = AttachmentMesh | ClipGroup

/** A skeleton of version 3.8: its core computes the pose, and each slot is drawn as a mesh. */
export class Spine38Figure implements SpineFigure {
  readonly view = new Container({ sortableChildren: true })
  readonly state: AnimationState
  readonly skeleton: SpineSkeletonAccess
  readonly hasPhysics = false

  private readonly pose: Skeleton
  /** By slot index: a piece for every attachment that the slot has shown, and the one that it shows now. */
  private readonly pieces: Map<object, Piece>[]
  private readonly shown: (Piece | undefined)[] = []

  constructor(
    data: SkeletonData,
    private readonly surfaces: ReadonlyMap<DrawnAttachment, Surface>,
  ) {
    this.pose = new Skeleton(data)
    this.state = new AnimationState(new AnimationStateData(data))
    this.skeleton = {
      findSlot: (slotName) => this.pose.findSlot(slotName),
      getAttachment: (slotName, attachmentName) => this.pose.getAttachmentByName(slotName, attachmentName),
    }
    // Separate maps, since a piece follows one slot even if two slots show the same attachment.
    this.pieces = data.slots.map(() => new Map())
  }

  setSkin(skinName: string | undefined): void {
    // No skin has an empty name, so the lookup then returns null, which takes the skin off.
    this.pose.setSkin(this.pose.data.findSkin(skinName ?? ''))
    // Looks the setup attachments up again through the new skin, so that none of the old skin's
    // stay on.
    this.pose.setSlotsToSetupPose()
  }

  update(elapsedSeconds: number): void {
    // Each step needs the one before: time moves on, the animation poses the bones, their world
    // transforms follow, and drawing reads those.
    this.state.update(elapsedSeconds)
    this.state.apply(this.pose)
    this.pose.updateWorldTransform()
    this.draw()
  }

  /** The frame of the current pose. */
  measure(): PortraitRect {
    const offset = new Vector2()
    const size = new Vector2()
    this.pose.getBounds(offset, size)
    if (!Number.isFinite(size.x)) return { x: 0, y: 0, width: 0, height: 0 }
    return { x: offset.x, y: offset.y, width: size.x, height: size.y }
  }

  setTint(color: number): void {
    this.view.tint = color
    // Hidden meshes can wait, as draw gives the tint to each mesh it places.
    for (const piece of this.shown) if (piece instanceof AttachmentMesh) piece.followDarkColor(color)
  }

  destroy(): void {
    // Meshes inside a clip group have entries of their own here, so the group does not destroy
    // them.
    for (const pieces of this.pieces) for (const piece of pieces.values()) piece.destroy()
    this.view.destroy()
  }

  private draw(): void {
    const { tint } = this.view
    let clip: ClipGroup | undefined
    let depth = 0
    for (const slot of this.pose.drawOrder) {
      const piece = this.showPieceOf(slot)
      // Clippings do not nest: one inside another is passed over.
      if (piece instanceof ClipGroup && !clip) {
        clip = piece
        place(piece, this.view, depth)
      } else if (piece instanceof AttachmentMesh) {
        // The clip is ended only after this, so its end slot is still cut. With slots A, B, C and
        // a clipping in A that ends at C, both B and C go into the group.
        place(piece, clip?.view ?? this.view, depth)
        piece.followDarkColor(tint)
      }
      // A clipping that names its own slot as its end goes on to the last slot.
      if (clip !== piece && clip?.endSlot === slot.data) clip = undefined
      depth++
    }
  }

  private showPieceOf(slot: Slot): Piece | undefined {
    const { index } = slot.data
    const piece = slot.bone.active ? this.pieceOf(slot) : undefined
    const previous = this.shown[index]
    if (piece === previous) return piece
    if (previous) previous.view.visible = false
    if (piece) piece.view.visible = true
    this.shown[index] = piece
    return piece
  }

  private pieceOf(slot: Slot): Piece | undefined {
    // An empty slot or a bounding box yields no piece, and the slot then shows nothing.
    const attachment = slot.getAttachment()
    const pieces = this.pieces[slot.data.index]
    const known = pieces?.get(attachment)
    if (known) return known

    const isDrawn = attachment instanceof RegionAttachment || attachment instanceof MeshAttachment
    const surface = isDrawn && this.surfaces.get(attachment)
    let piece: Piece
    if (surface) piece = new AttachmentMesh(slot, attachment, surface)
    else if (attachment instanceof ClippingAttachment) piece = new ClipGroup(slot, attachment)
    else return undefined
    pieces?.set(attachment, piece)
    return piece
  }
}

function place(piece: Piece, parent: Container, depth: number): void {
  // A mesh changes parent when a clipping starts or stops covering its slot.
  if (piece.view.parent !== parent) parent.addChild(piece.view)
  piece.view.zIndex = depth
  piece.follow()
}
