import { dropAbsent } from '@engine/base/records'
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type {
  CharacterExpressionData,
  CharacterPoseState,
  CharacterShowData,
  CharacterSizeSpec,
  CharacterStyle,
} from '@engine/types/character'
import {
  hasCharacterCustomPosition,
  hasExplicitSize,
  mergeCharacterPosePatches,
  resolveCharacterPoseRequest,
} from '../pose/pose-request'

/** One request that takes the character from where the seek found it to where the replay has brought it. */
export type RecordedChange =
  { kind: 'show'; data: CharacterShowData } | { kind: 'expression'; data: CharacterExpressionData }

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
  /** The last change that showed each picture, oldest first. */
  private readonly changesByPicture = new Map<string, RecordedChange>()

  constructor(
    readonly id: string,
    /** Absent when there was no sprite. */
    private readonly baselineVisibility: boolean | undefined,
    private pose: CharacterPoseState | undefined,
  ) {
    this.alive = baselineVisibility !== undefined
  }

  get visible(): boolean | undefined {
    return this.alive ? (this.visibility ?? this.baselineVisibility ?? true) : undefined
  }

  /** Newest first. In play a picture that fails leaves the one before it; a load falls back the same way. */
  get changes(): RecordedChange[] {
    return [...this.changesByPicture.values()].reverse()
  }

  show(request: CharacterShowData, preserveVisibility: boolean): void {
    const previous = this.latest?.kind === 'show' ? this.latest.data : {}
    const { state, data } = resolveCharacterPoseRequest(this.pose, request, this.alive)
    this.pose = state
    this.keep({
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
    })
    if (!this.alive) this.resetPhysicalBeforeShow = this.baselineVisibility !== undefined
    if (!this.alive || !preserveVisibility) this.visibility = true
    this.style = data.initialStyle ?? this.style
    this.alive = true
    this.destroyRequested = false
  }

  changeExpression(data: CharacterExpressionData): void {
    if (this.latest?.kind !== 'show') {
      // What an expression leaves unsaid stays as the one before it had it.
      const previous = this.latest?.data
      const { size, heightRatio } = hasExplicitSize(data) || !previous ? data : previous
      this.keep({ kind: 'expression', data: { ...data, size, heightRatio, flipX: data.flipX ?? previous?.flipX } })
      return
    }
    const { uri, sequence, spine, live2d, differential, expression, size, heightRatio, flipX } = data
    const shown = { ...this.latest.data, uri, sequence, spine, live2d, differential, expression }
    // Both at once: the show's height ratio would otherwise outrank the expression's size.
    if (hasExplicitSize(data) && !hasCharacterCustomPosition(this.pose)) Object.assign(shown, { size, heightRatio })
    if (flipX !== undefined && this.pose?.flipX === undefined) shown.flipX = flipX
    this.keep({ kind: 'show', data: shown })
  }

  setStyle(style: CharacterStyle): void {
    if (this.alive) this.style = dropAbsent(style)
  }

  /** Concerns recorded shows only; the director binds the sprites that exist. */
  bindToCamera(distance?: number): void {
    for (const { kind, data } of this.changesByPicture.values()) {
      if (kind !== 'show') continue
      data.cameraBound = true
      if (distance === undefined) continue
      data.cameraDistance = distance
      if (data.pose?.depth !== undefined) data.pose = { ...data.pose, depth: distance }
    }
  }

  destroy(): void {
    this.alive = false
    this.destroyRequested = true
    this.latest = this.style = this.visibility = this.pose = undefined
    this.changesByPicture.clear()
  }

  private keep(change: RecordedChange): void {
    const picture = portraitTexturePaths(change.data).join('\n')
    this.changesByPicture.delete(picture)
    this.changesByPicture.set(picture, change)
    this.latest = change
  }
}

/** In play a camera-bound character that stays in its place keeps its size unless it is given another. */
function inheritedSize(previous: CharacterShowData, next: CharacterShowData): CharacterSizeSpec | undefined {
  const staysBound = previous.cameraBound && next.cameraBound !== false
  const staysInPlace = !next.position || next.position === previous.position
  if (!staysBound || !staysInPlace || hasExplicitSize(next)) return undefined
  return { size: previous.size, heightRatio: previous.heightRatio, displayType: previous.displayType }
}
