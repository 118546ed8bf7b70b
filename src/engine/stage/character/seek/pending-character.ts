import type {
  CharacterExpressionData,
  CharacterShowData,
  CharacterSizeSpec,
  CharacterStyle,
} from '@engine/types/character'
import type { PortraitSources } from '@engine/types/portrait'
import type { StageCharacter, StageCharacterPicture } from '@engine/types/stage'
import {
  type CharacterPoseState,
  hasCharacterCustomPosition,
  hasExplicitSize,
  keepReachedPose,
  mergeCharacterPosePatches,
  resolveCharacterPoseRequest,
  resolveExpressionSize,
  withoutFlip,
} from '../pose/pose-request'
import { lastingRecords, pictureKey, type RecordedStep } from './character-steps'
import { PendingListing } from './pending-listing'

/** The sum of the requests so far. It is all that a newcomer needs, and has the last picture of any character. */
type RecordedChange = { kind: 'show'; data: CharacterShowData } | { kind: 'expression'; data: CharacterExpressionData }

/** The end state that a replay wants for one character. The records it is given become its own. */
export class PendingCharacter {
  /** The character exists at this point of the replay. */
  alive: boolean
  destroyRequested = false
  /** It left and came back, so the sprite from before the seek must go first. */
  resetPhysicalBeforeShow = false
  style?: CharacterStyle
  visibility?: boolean
  latest?: RecordedChange
  listing: PendingListing
  /** What last moved it across the stage; absent while it stands where the seek found it. */
  placedBy?: { position: string } | { poseX: number }
  private pose: CharacterPoseState | undefined
  /** Since it last left the stage. */
  private takenSteps: RecordedStep[] = []

  constructor(
    readonly id: string,
    /** Absent when there was no sprite. */
    private readonly baselineVisibility: boolean | undefined,
    private readonly baselinePose: CharacterPoseState | undefined,
    private readonly baselineEntry: StageCharacter | undefined,
    private readonly baselinePicture: StageCharacterPicture | undefined,
  ) {
    this.listing = new PendingListing(baselineEntry, baselinePicture)
    this.pose = baselinePose
    this.alive = baselineVisibility !== undefined
  }

  get visible(): boolean | undefined {
    return this.alive ? (this.visibility ?? this.baselineVisibility ?? true) : undefined
  }

  get steps(): readonly RecordedStep[] {
    return this.takenSteps
  }

  /** The seek found it on stage, and it has not left since. */
  get keepsSprite(): boolean {
    return this.baselineVisibility !== undefined && this.alive && !this.resetPhysicalBeforeShow
  }

  /** It was only looked at, and asks for nothing. */
  get isUntouched(): boolean {
    return this.steps.length === 0
  }

  /** The size that the last show gave. The expression may have brought another. */
  get shownSize(): CharacterSizeSpec | undefined {
    return this.pose?.sizeSpec
  }

  get poseLayer(): number {
    return Math.round(this.pose?.layer ?? 0)
  }

  get lastingRecords(): PortraitSources[] {
    return lastingRecords(this.steps, hasCharacterCustomPosition(this.baselinePose))
  }

  /**
   * False when the step needs the character on stage, and it is not. As in play, a standing character takes its pose
   * before the rest of a show; `onPosed` is called between the two.
   */
  take(step: RecordedStep, onPosed?: () => void): boolean {
    if (!this.alive && step.kind !== 'show' && step.kind !== 'destroy') return false
    switch (step.kind) {
      case 'show':
      case 'update':
        this.show(step.data, { preserveVisibility: step.kind === 'update', turn: step.turn, onPosed })
        break
      case 'expression':
        this.changeExpression(step.data)
        this.style = withoutTint(this.style)
        this.listing.show(step.data, this.pose)
        break
      case 'style':
        this.style = step.style
        break
      case 'visibility':
        this.visibility = step.visible
        break
      case 'bind':
        this.bindToCamera()
        this.listing.bind(step.distance, step.turn)
        break
      case 'destroy':
        this.destroy()
    }
    this.takenSteps.push(step)
    return true
  }

  copy(): PendingCharacter {
    return this.without(new Set())
  }

  /** The end state of playing the same steps while these pictures cannot be loaded. */
  without(missingPictures: ReadonlySet<string>): PendingCharacter {
    const character = new PendingCharacter(
      this.id,
      this.baselineVisibility,
      this.baselinePose,
      this.baselineEntry,
      this.baselinePicture,
    )
    for (const step of this.steps) {
      if (!('data' in step && missingPictures.has(pictureKey(step.data)))) character.take(step)
      else if (step.kind !== 'expression') character.takePoseOf(step.data)
    }
    return character
  }

  private show(
    request: CharacterShowData,
    { preserveVisibility, turn, onPosed }: { preserveVisibility: boolean; turn: number; onPosed?: () => void },
  ): void {
    const previous = this.latest?.kind === 'show' ? this.latest.data : {}
    const { state, data, patch } = resolveCharacterPoseRequest(this.pose, request, this.alive)
    this.pose = state
    this.listing.moveToDepth(patch?.depth)
    if (this.alive && patch) onPosed?.()
    const listedPosition = this.listing.position
    this.listing.show(data, state, turn)
    const isBound = this.listing.cameraDistance !== undefined
    if (data.position && !(isBound && data.position === listedPosition)) this.placedBy = { position: data.position }
    if (patch?.x !== undefined) this.placedBy = { poseX: patch.x }
    this.latest = {
      kind: 'show',
      data: {
        ...data,
        ...inheritedSize(previous, data),
        pose: mergeCharacterPosePatches(previous.pose, data.pose, Boolean(data.position)),
        position: data.position ?? previous.position,
        anchor: data.anchor ?? previous.anchor,
        flipX: data.flipX ?? this.latest?.data.flipX,
        cameraBound: data.cameraBound ?? previous.cameraBound,
        cameraDistance: data.cameraDistance ?? previous.cameraDistance,
      },
    }
    if (!this.alive) this.resetPhysicalBeforeShow = this.baselineVisibility !== undefined
    if (!preserveVisibility) this.visibility = true
    this.style = data.initialStyle ?? withoutTint(this.style)
    this.alive = true
    this.destroyRequested = false
  }

  /** In play a character on stage takes its pose before the picture is loaded, and keeps it when that fails. */
  private takePoseOf(request: CharacterShowData): void {
    if (this.latest?.kind !== 'show') return
    const { previous, patch } = resolveCharacterPoseRequest(this.pose, request, true)
    this.pose = keepReachedPose(previous, patch)
    this.listing.moveToDepth(patch?.depth)
    this.latest.data.pose = mergeCharacterPosePatches(this.latest.data.pose, withoutFlip(patch), false)
  }

  private changeExpression(data: CharacterExpressionData): void {
    if (this.latest?.kind !== 'show') {
      this.latest = { kind: 'expression', data }
      return
    }
    const { uri, sequence, spine, live2d, differential, expression, flipX } = data
    const shown = { ...this.latest.data, uri, sequence, spine, live2d, differential, expression }
    const sizeSpec = resolveExpressionSize(this.pose, data)
    // Both at once: the show's height ratio would otherwise outrank the expression's size.
    if (hasExplicitSize(sizeSpec)) Object.assign(shown, sizeSpec)
    if (flipX !== undefined && this.pose?.flipX === undefined) shown.flipX = flipX
    this.latest = { kind: 'show', data: shown }
  }

  /** The listing has the distance. */
  private bindToCamera(): void {
    if (this.latest?.kind === 'show') this.latest.data.cameraBound = true
  }

  private destroy(): void {
    this.alive = false
    this.destroyRequested = true
    this.latest = this.style = this.visibility = this.pose = this.placedBy = undefined
    this.listing = new PendingListing()
    this.takenSteps = []
  }
}

/** In play a new picture is laid out from the sprite's base, which takes a style's tint away. */
function withoutTint(style: CharacterStyle | undefined): CharacterStyle | undefined {
  return style && { ...style, tint: undefined }
}

/** In play a camera-bound character that stays in its place keeps its size unless it is given another. */
function inheritedSize(previous: CharacterShowData, next: CharacterShowData): CharacterSizeSpec | undefined {
  const staysBound = previous.cameraBound && next.cameraBound !== false
  const staysInPlace = !next.position || next.position === previous.position
  if (!staysBound || !staysInPlace || hasExplicitSize(next)) return undefined
  return { size: previous.size, heightRatio: previous.heightRatio, displayType: previous.displayType }
}
