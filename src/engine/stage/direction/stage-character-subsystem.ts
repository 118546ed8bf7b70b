/*
 * Keeps the list of camera-bound characters in the snapshot, along with what the snapshot does not
 * hold: the pictures of all shown characters and the focus of those not listed yet. Writes look up
 * the current entry, compare, and publish a new list only on a difference. The order of the list
 * matters: its end is the front. Entries are matched by object identity within one snapshot, so an
 * entry must not be kept across a publish and then replaced.
 */
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import type {
  CharacterFocusInput,
  StageCharacter,
  StageCharacterFocus,
  StageCharacterInput,
  StageCharacterPicture,
  StageCharacterWriter,
} from '@engine/types/stage'
import type { SnapshotBus } from './snapshot-bus'
import { isDefaultFocus, isSameFocus, normalizeFocus } from './stage-character-focus'

/** Writes the snapshot's `characters`. A write that changes nothing publishes nothing. */
export class StageCharacterSubsystem implements StageCharacterWriter {
  /** For characters that are not in the snapshot yet; they take it along when they are bound to the camera. */
  private readonly pendingFocus = new Map<string, StageCharacterFocus>()
  /** Of unbound characters too, so that binding one later can list what it shows. */
  private readonly pictures = new Map<string, StageCharacterPicture>()

  constructor(private readonly bus: SnapshotBus) {}

  /**
   * Pending focus also answers for a listed character whose entry has no focus.
   */
  getCharacterFocus(id: string): StageCharacterFocus | undefined {
    return this.find(id)?.focus ?? this.pendingFocus.get(id)
  }

  getCharacterPicture(id: string): StageCharacterPicture | undefined {
    return this.pictures.get(id)
  }

  showCharacter(input: StageCharacterInput): void {
    const { id, assetPath, expression = '', screenTransform } = input
    if (!id) return
    // Recorded before the check for binding, because unbound characters need their picture listed
    // too.
    this.pictures.set(id, { assetPath, expression })
    if (input.cameraBound !== true) {
      // A character that is no longer bound leaves the list and loses its pending focus as well.
      this.remove(id)
      return
    }
    // Has to be read before the pending entry is deleted, or a focus set ahead of the first
    // showing would be lost.
    const focus = this.getCharacterFocus(id)
    this.pendingFocus.delete(id)
    const character: StageCharacter = {
      id,
      assetPath,
      expression,
      cameraBound: true,
      cameraDistance: normalizeCameraDistance(input.cameraDistance),
      screenTransform,
      ...(focus && { focus }),
    }
    const listed = this.find(id)
    // Showing the same character again leaves its place alone, even without `keepsPlace`.
    if (listed && isSameCharacter(listed, character)) return
    // With a, b, c listed, a changed a ends up as b, c, a; with `keepsPlace` the order stays a, b,
    // c.
    if (listed && input.keepsPlace) this.replace(listed, character)
    else this.bus.publish({ characters: [...this.without(id), character] })
  }

  setCharacterDistance(id: string, distance: number): void {
    const listed = this.find(id)
    const cameraDistance = normalizeCameraDistance(distance)
    // The normalized distances are compared, so two inputs that normalize alike publish nothing.
    // An unlisted character is ignored.
    if (listed && listed.cameraDistance !== cameraDistance) this.replace(listed, { ...listed, cameraDistance })
  }

  bringToFront(id: string): void {
    const listed = this.find(id)
    if (!listed || listed === this.bus.get().characters.at(-1)) return
    this.bus.publish({ characters: [...this.without(id), listed] })
  }

  hideCharacter(id?: string): void {
    // A missing or empty id means everybody, just like 'all'.
    if (id && id !== 'all') {
      this.pictures.delete(id)
      this.remove(id)
      return
    }
    this.pictures.clear()
    this.clearPendingFocus()
    if (this.bus.get().characters.length > 0) this.bus.publish({ characters: [] })
  }

  setCharacterFocus(input: CharacterFocusInput): void {
    this.setCharacterFocusBatch([input])
  }

  /**
   * However many inputs there are, listeners hear of at most one change.
   */
  setCharacterFocusBatch(inputs: readonly CharacterFocusInput[]): void {
    const characters = this.applyFocusInputs(inputs)
    // Comparing the arrays themselves is enough, because `applyFocusInputs` hands back the
    // snapshot's own array when no entry changes.
    if (characters !== this.bus.get().characters) this.bus.publish({ characters })
  }

  /**
   * Puts back a focus as it was given, without normalizing it; undefined takes the focus away.
   */
  restoreCharacterFocus(id: string, focus: StageCharacterFocus | undefined): void {
    const listed = this.find(id)
    if (!listed) {
      this.keepPending(id, focus)
      return
    }
    // Splitting off the old focus lets the entry go without the key, rather than hold an undefined
    // one.
    const { focus: previous, ...entry } = listed
    if (previous === focus) return
    this.replace(listed, focus ? { ...entry, focus } : entry)
  }

  /** The list to publish: the snapshot's own when nobody in it changes. Pending focus is recorded on the way. */
  applyFocusInputs(inputs: readonly CharacterFocusInput[]): readonly StageCharacter[] {
    let { characters } = this.bus.get()
    for (const input of inputs) {
      const focus = normalizeFocus(input)
      for (const id of input.characterIds) {
        // Searches the list as changed so far, so when an id comes up twice the later input wins.
        const listed = characters.find((character) => character.id === id)
        if (!listed) this.keepPending(id, focus)
        else if (!isSameFocus(listed.focus, focus)) {
          characters = characters.map((character) => (character === listed ? { ...listed, focus } : character))
        }
      }
    }
    return characters
  }

  clearPendingFocus(): void {
    this.pendingFocus.clear()
  }

  private keepPending(id: string, focus: StageCharacterFocus | undefined): void {
    // A default focus clears the pending one, so the map holds only focus that makes a difference.
    if (id && focus && !isDefaultFocus(focus)) this.pendingFocus.set(id, focus)
    else this.pendingFocus.delete(id)
  }

  /**
   * Leaves the picture in place: `showCharacter` has just recorded it, and `hideCharacter` deletes
   * it itself.
   */
  private remove(id: string): void {
    this.pendingFocus.delete(id)
    if (this.find(id)) this.bus.publish({ characters: this.without(id) })
  }

  /**
   * `listed` has to come from the current snapshot. Any other object would match no entry, and an
   * unchanged list would still go out as a new generation.
   */
  private replace(listed: StageCharacter, changed: StageCharacter): void {
    this.bus.publish({ characters: this.bus.get().characters.map((each) => (each === listed ? changed : each)) })
  }

  private find(id: string): StageCharacter | undefined {
    return this.bus.get().characters.find((character) => character.id === id)
  }

  private without(id: string): StageCharacter[] {
    return this.bus.get().characters.filter((character) => character.id !== id)
  }
}

/**
 * The id is not compared, as the caller found the entry by it. The transform is compared by its
 * fields, so a new object with the same position and scale is no change.
 */
function isSameCharacter(a: StageCharacter, b: StageCharacter): boolean {
  return (
    a.assetPath === b.assetPath &&
    a.expression === b.expression &&
    a.cameraDistance === b.cameraDistance &&
    a.screenTransform?.position === b.screenTransform?.position &&
    a.screenTransform?.scale === b.screenTransform?.scale &&
    isSameFocus(a.focus, b.focus)
  )
}
