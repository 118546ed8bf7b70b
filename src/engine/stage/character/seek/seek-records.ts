/*
 * Gathers the requests of a replay into one pending record per character, together with the focus
 * and drawing order that play would have reached. Most requests become a step that passes through
 * `record`, which lets the character take it and then brings focus and order up to date. A focus
 * request is no step: it goes to the focus records and moves the portrait camera. Each request is
 * judged against the state left by those before it, so they must arrive in the order of play. What
 * no request has touched yet is read from the stage.
 */
import { QEVPoint } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import { isFiniteNumber } from '@engine/base/numbers'
import { dropAbsent, ownValue } from '@engine/base/records'
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import { readTrimmed } from '@engine/content/read'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import type {
  CharacterDestroyData,
  CharacterExpressionData,
  CharacterFocusData,
  CharacterShowData,
  CharacterStyleData,
  CharacterVisibilityData,
} from '@engine/types/character'
import type { DifferentialPortraitConfig } from '@engine/types/portrait'
import type { StageCharacterFocus } from '@engine/types/stage'
import { isOrderedByDepth, sortingFocusDistance } from '../../direction/projection/character-projection'
import type { CharacterDepth } from '../../direction/projection/depth-order'
import type { AssemblyMemory } from '../assembly-memory'
import { readCurrentCharacterBase } from '../camera-bases'
import type { QEVCharacterController } from '../character-controller'
import { ALL_CHARACTERS, distinctCharacterIds, resolveCharacterId, resolveRemovalTargets } from '../character-ids'
import type { FocusSubject } from '../focus/focus-camera'
import { normalizeCharacterFocus } from '../focus/focus-values'
import { resolvePortraitAddress } from '../portrait-displays'
import { toChannelUnits } from '../pose/pose-channels'
import { type CharacterStep, leavesCamera } from './character-steps'
import { FocusRecords } from './focus-records'
import { PendingCharacter } from './pending-character'
import type { PendingOrder } from './pending-order'

/** A character as it stood just before it left the real camera. */
export interface Departure {
  /**
   * A copy, because the original is emptied or changed by the very step that makes it leave.
   */
  character: PendingCharacter
  focus: StageCharacterFocus | undefined
}

/** What a replay has asked of the characters since its last commit. Nothing is loaded or drawn here. */
export class SeekRecords {
  /** In the order of the commit, which stands each newcomer in front of those before it. */
  readonly characters = new Map<string, PendingCharacter>()
  readonly focus: FocusRecords
  /**
   * Shared by all characters, so that changes to different ones can be compared. A refused step
   * uses up a number too, which leaves gaps but keeps the numbers rising.
   */
  private turns = 0
  private lastDeparture?: Departure

  constructor(
    private readonly controller: QEVCharacterController,
    private readonly assemblies: AssemblyMemory,
    private readonly order: PendingOrder,
  ) {
    this.focus = new FocusRecords(controller.stage.director.stageCharacter)
  }

  /** The pictures of the end state. */
  get texturePaths(): string[] {
    // A character that was destroyed has no `latest`, so its pictures drop out of the list.
    return [...this.characters.values()].flatMap(({ latest }) => (latest ? portraitTexturePaths(latest.data) : []))
  }

  get standingIds(): readonly string[] {
    return this.order.reached.entered
  }

  /** Only the departure whose framing the real camera still holds is worth measuring. */
  get heldDeparture(): Departure | undefined {
    // Without a real camera controller `absentId` is undefined, which matches no recorded
    // departure, so the answer is undefined then too.
    const absentId = this.controller.stage.engine.peekRealCameraController()?.getAbsentSubjectId()
    return this.lastDeparture?.character.id === absentId ? this.lastDeparture : undefined
  }

  /** The character's layered portrait at this point of the replay. Not a copy. */
  getDifferential(id: string): DifferentialPortraitConfig | undefined {
    const character = this.characters.get(id)
    // Once a picture was recorded or the character is known to be gone, the record answers, even
    // with undefined. Otherwise a show after a destroy would build on the sprite that still stands
    // from before the seek.
    if (character?.latest || character?.alive === false) return character.latest?.data.differential
    return this.controller.stage.getSprite(id)?.getDifferentialPortraitState()
  }

  show(request: CharacterShowData, preserveVisibility = false): void {
    if (!resolvePortraitAddress(request)) return
    const id = resolveCharacterId(request.id)
    // The skin is chosen by now, and the speaker portrait is the dialogue's: neither table is worth a copy.
    const { runtimeSkin: _skins, synchronizedSpeakerPortrait: _speaker, differential, ...plain } = request
    // The portrait is resolved against the one before it, so this must happen before `record`
    // replaces `latest`.
    const data = { ...dropAbsent(plain), id, differential: this.resolve(differential, this.getDifferential(id)) }
    const character = this.characterOf(id)
    if (!character.alive) {
      // Setting a key that a Map already has keeps its old place, so it is deleted first. With ann
      // and bob recorded in that order, an ann who left and is shown again comes after bob.
      this.characters.delete(id)
      this.characters.set(id, character)
    }
    // An update is refused for a character that is not on stage, so there it is recorded as a full
    // show.
    this.record(character, { kind: preserveVisibility && character.alive ? 'update' : 'show', data })
  }

  changeExpression(request: CharacterExpressionData, differentialStateResolved: boolean): boolean {
    const id = readTrimmed(request.id)
    if (!id || !resolvePortraitAddress(request)) return false
    const character = this.characterOf(id)
    if (!character.alive) return false
    const { differential, ...plain } = request
    // A portrait that is already resolved is not combined with the one before it.
    const previous = differentialStateResolved ? undefined : this.getDifferential(id)
    const data = { ...dropAbsent(plain), id, differential: this.resolve(differential, previous) }
    return this.record(character, { kind: 'expression', data })
  }

  destroy(request: CharacterDestroyData): void {
    const targets = resolveRemovalTargets(request)
    if (targets.length > 0) {
      for (const { id } of targets) {
        const character = this.characterOf(id)
        if (character.alive) this.record(character, { kind: 'destroy' })
      }
    } else if (request.id === ALL_CHARACTERS) {
      // Looks up every sprite first, so that characters the replay has not mentioned yet get a
      // record and are destroyed with the rest.
      for (const { id } of this.controller.stage.layer.getSpriteList()) this.characterOf(id)
      for (const character of this.characters.values()) this.record(character, { kind: 'destroy' })
    } else {
      // Recorded even when nobody of that id is on stage: the step is accepted and sets
      // `destroyRequested`.
      this.record(this.characterOf(resolveCharacterId(request.id)), { kind: 'destroy' })
    }
  }

  setVisibility({ id, visible }: CharacterVisibilityData): boolean {
    return this.record(this.characterOf(resolveCharacterId(id)), { kind: 'visibility', visible })
  }

  setStyle({ characterIds, style }: CharacterStyleData): void {
    // One style object serves all the named characters. That works because `PendingCharacter`
    // replaces its style and does not write into it.
    const step = { kind: 'style', style: dropAbsent(style) } as const
    for (const id of distinctCharacterIds(characterIds)) this.record(this.characterOf(id), step)
  }

  /** The portrait camera is only state of the snapshot, like the main one, and moves at once. */
  setFocus(request: CharacterFocusData): void {
    const focus = normalizeCharacterFocus(request)
    for (const id of distinctCharacterIds(request.characterIds)) {
      // A listing has a camera distance only while its character is camera-bound. For an unbound
      // one, a default focus is forgotten instead of kept.
      this.focus.record(id, focus, this.characterOf(id).listing.cameraDistance !== undefined)
    }
    this.controller.focus.moveCameraForSeek(request, (id) => this.focusSubjectOf(id))
    // Comes last, since both the new focus and the moved portrait camera can change how the
    // characters are sorted.
    this.followDepthOrder()
  }

  /**
   * Without `depths` everyone on stage is bound at the distance already held. With `{ ann: 2 }`
   * only ann is bound, and bob is passed over because he has no entry of his own.
   */
  ensurePendingCharactersCameraBound(depths?: Readonly<Record<string, number>>): void {
    for (const id of this.order.reached.entered) {
      const character = this.characterOf(id)
      const depth = ownValue(depths, id)
      if (!depths) this.record(character, { kind: 'bind' })
      else if (isFiniteNumber(depth)) this.record(character, { kind: 'bind', distance: normalizeCameraDistance(depth) })
    }
  }

  /** Follows a show that went straight to the stage, as those of a clip do. */
  noteDirectShow(id: string): void {
    // A record that was only looked at holds what the stage showed before this direct show.
    // Dropping it makes `characterOf` read the stage afresh, while a record with steps must stay.
    if (this.characters.get(id)?.isUntouched) this.characters.delete(id)
    if (!this.order.reached.entered.includes(id)) {
      this.order.enter(id)
      this.sortByPoseLayer()
    }
    this.followDepthOrder()
  }

  /** Sorts as a projection would at this point of the replay. */
  followDepthOrder(): void {
    const { camera, portraitCamera, realCamera } = this.controller.stage.director.getSnapshot()
    // Cameras come from the live snapshot, but who stands and with which focus comes from the
    // records, because the stage does not have those yet.
    const characters = this.order.reached.entered.map((id) => ({
      focus: this.characterOf(id).listing.cameraDistance === undefined ? undefined : this.focus.get(id),
    }))
    if (isOrderedByDepth({ camera, portraitCamera, realCamera, characters })) {
      this.order.sortByDepth((id) => this.depthOf(id))
    }
  }

  /** The answer is a new record; the layers and poses inside it are frozen and safe to share. */
  private resolve(portrait: DifferentialPortraitConfig | undefined, previous: DifferentialPortraitConfig | undefined) {
    const resolved = this.assemblies.resolve(portrait, previous)
    this.assemblies.remember(resolved)
    return resolved
  }

  /**
   * The common path of all steps. It returns false, leaving focus and order alone, when the step
   * needs a character on stage and there is none.
   */
  private record(character: PendingCharacter, step: CharacterStep): boolean {
    const wasAlive = character.alive
    // Must precede `take`, which wipes pose, listing and steps on a destroy.
    if (leavesCamera(step)) this.noteDeparture(character)
    const { camera, portraitCamera } = this.controller.stage.director.getSnapshot()
    const cameras = { camera, portraitCamera }
    // Runs between the pose and the rest of a show for a character that already stands. Sorting
    // here as well as at the end matters because the order has a history: a sort in between can
    // leave places that the last one does not undo.
    const onPosed = () => {
      if ((step.kind === 'show' || step.kind === 'update') && step.data.pose?.layer !== undefined)
        this.sortByPoseLayer()
      this.followDepthOrder()
    }
    if (!character.take({ ...step, turn: this.turns++, cameras }, onPosed)) return false
    // The director drops the focus of a character that leaves, or that takes a picture without being camera-bound.
    const isUnbound = 'data' in step && character.listing.cameraDistance === undefined
    if (!character.alive || isUnbound) this.focus.forget(character.id)
    if (!character.alive) this.order.leave(character.id)
    else if (!wasAlive) {
      // A newcomer enters in front, and the pose layers may then move it back. The depth sort
      // below needs it in the list already.
      this.order.enter(character.id)
      this.sortByPoseLayer()
    }
    this.followDepthOrder()
    return true
  }

  private noteDeparture(character: PendingCharacter): void {
    // Nothing is noted unless there is a real camera and it agrees to hold the framing of this
    // character.
    if (!this.controller.stage.engine.peekRealCameraController()?.holdFraming(character.id)) return
    this.lastDeparture = { character: character.copy(), focus: this.focus.get(character.id) }
  }

  private focusSubjectOf(id: string): FocusSubject | undefined {
    const character = this.characterOf(id)
    return character.alive ? { x: this.xOf(character), cameraDistance: character.listing.cameraDistance } : undefined
  }

  /** Neither a pose nor a position depends on the picture's size, so this needs nothing loaded. */
  private xOf({ id, placedBy, keepsSprite }: PendingCharacter): number {
    const { stage } = this.controller
    const { screenWidth, screenHeight } = stage.metrics
    if (placedBy && 'poseX' in placedBy) return toChannelUnits(stage, 'x', placedBy.poseX)
    const placed = placedBy && unlessFailing(() => new QEVPoint(placedBy.position).transform(screenWidth, screenHeight))
    if (placed) return placed.x
    const sprite = keepsSprite ? stage.getStandingSprite(id) : undefined
    return sprite ? readCurrentCharacterBase(stage, sprite).baseX : 0
  }

  private sortByPoseLayer(): void {
    this.order.sortByPoseLayer((id) => this.characterOf(id).poseLayer)
  }

  private depthOf(id: string): CharacterDepth | undefined {
    const { director } = this.controller.stage
    const { listing, poseLayer } = this.characterOf(id)
    if (listing.cameraDistance === undefined) return undefined
    const { characters, realCamera } = director.getSnapshot()
    const focus = this.focus.get(id)
    // Entries changed in the replay must rank after those the seek found. With three listed
    // characters, the untouched ones get -3 to -1 and one that is not listed gets -4, while turns
    // start at 0.
    return {
      poseLayer,
      distance: sortingFocusDistance(realCamera, focus) ?? listing.cameraDistance,
      focusStrength: focus?.centerStrength ?? 0,
      snapshotOrder: listing.changedAt ?? characters.findIndex((listed) => listed.id === id) - characters.length,
    }
  }

  /**
   * Creates the record at the first look, and that moment fixes both its baseline and its place in
   * the Map. Even a mere question about a character therefore leaves a record, which `isUntouched`
   * tells apart.
   */
  private characterOf(id: string): PendingCharacter {
    let character = this.characters.get(id)
    if (!character) {
      const { stage, poses } = this.controller
      character = new PendingCharacter(
        id,
        stage.getStandingSprite(id)?.visible,
        poses.getState(id),
        stage.findEntry(id),
        stage.director.stageCharacter.getCharacterPicture(id),
      )
      this.characters.set(id, character)
    }
    return character
  }
}
