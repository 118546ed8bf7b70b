import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { CharacterFocusData } from '@engine/types/character'
import type { StageCharacterFocus } from '@engine/types/stage'
import { isSameFocus } from '../../stage-direction/stage-character-focus'
import { readCurrentCharacterBase } from '../camera-bases'
import { distinctCharacterIds } from '../character-ids'
import type { CharacterStage } from '../character-stage'
import { resolveCharacterTransitionRuntime } from '../character-styles'
import type { CharacterMotion } from '../motion/character-motion'
import type { CharacterPlacements } from '../motion/character-placements'
import type { CharacterPoses } from '../pose/character-poses'
import { runInBackground } from '../run-in-background'
import { FocusCamera, type FocusCameraPlan, type FocusSubject } from './focus-camera'
import { FocusFollow } from './focus-follow'
import { FocusTweens } from './focus-tweens'
import { normalizeCharacterFocus, readFocusCameraRequest } from './focus-values'
import { FocusWriter } from './focus-writer'

/** Whoever may be moving a character when a focus turns to it. */
interface CharacterMovers {
  readonly motion: CharacterMotion
  readonly placements: CharacterPlacements
  readonly poses: CharacterPoses
}

type FindSubject = (id: string) => FocusSubject | undefined

/** Brings characters into focus and turns the portrait camera to them: at once, by a tween, or on springs. */
export class CharacterFocusControl {
  private readonly writer: FocusWriter
  private readonly camera: FocusCamera
  private readonly tweens: FocusTweens
  private readonly follow: FocusFollow
  /** The latest request for each character and for the camera. One that waits for an entry checks that it still is. */
  private readonly latestByCharacter = new Map<string, symbol>()
  private latestForCamera?: symbol

  constructor(
    private readonly stage: CharacterStage,
    private readonly movers: CharacterMovers,
  ) {
    this.writer = new FocusWriter(stage)
    this.camera = new FocusCamera(stage, this.writer)
    this.tweens = new FocusTweens(stage, this.writer, this.camera)
    this.follow = new FocusFollow(stage, this.writer, this.camera)
  }

  /** Resolves when the request has been applied; with a blocking transition, when its tweens are over. */
  async set(data: CharacterFocusData): Promise<void> {
    const { motion } = this.movers
    const ids = distinctCharacterIds(data.characterIds)
    const token = Symbol()
    for (const id of ids) this.latestByCharacter.set(id, token)
    if (readFocusCameraRequest(data)) this.latestForCamera = token

    const waits = data.waitForCharacterEntry === true
    if (!waits || !ids.some((id) => motion.isRunning(id))) {
      const applied = this.apply(data, token, waits && data.followMode !== 'follow')
      // Sorts the characters by where they go now. What follows at once may leave them in that order for good.
      this.stage.director.renderNow()
      return applied
    }
    const applied = motion.waitForCharacterEntryAnimations(ids).then(() => this.apply(data, token, true))
    if (data.blockUntilCharacterEntry || resolveCharacterTransitionRuntime(data.transition).blocking) return applied
    runInBackground(applied, '入场后非阻塞 focus transition 抛错(已吞掉)')
  }

  /** The camera's part of a replayed request, at once. The seek knows where its characters stand, sprites or not. */
  moveCameraForSeek(data: CharacterFocusData, findSubject: FindSubject): void {
    const plan = this.createCameraPlan(data, findSubject)
    if (plan) this.camera.apply(plan, 1, true)
  }

  /** Running movements jump to their end; with `keepFollow` the spring follow goes on. */
  completeAnimations({ keepFollow = false }: { keepFollow?: boolean } = {}): void {
    this.writer.batch(() => {
      if (!keepFollow) this.follow.finish()
      this.tweens.settleAll()
    })
  }

  /** The focus that the character is on the way to; absent while it is not on any. */
  getTarget(id: string): StageCharacterFocus | undefined {
    return this.tweens.getTarget(id) ?? this.follow.getTarget(id)
  }

  /** Calls `work` while every bound character has the focus that it is on the way to, then puts them back. */
  atTargets(work: () => void): void {
    const { director } = this.stage
    const moving = director.getSnapshot().characters.flatMap(({ id, focus }) => {
      const target = this.getTarget(id)
      return target && !isSameFocus(focus, target) ? { id, focus, target } : []
    })
    for (const { id, target } of moving) director.stageCharacter.restoreCharacterFocus(id, target)
    work()
    for (const { id, focus } of moving) {
      if (this.stage.isCameraBound(id)) director.stageCharacter.restoreCharacterFocus(id, focus)
    }
  }

  /** The character is leaving: its animation stops, and a request that waits for it is dropped. */
  invalidateTarget(id: string): void {
    this.latestByCharacter.delete(id)
    this.follow.drop(id)
    this.tweens.stop(id)
  }

  /** Requests in flight lose their camera part. */
  invalidatePendingCameraRequests(): void {
    this.latestForCamera = undefined
  }

  hasPortraitFocusCameraOwnership(): boolean {
    return this.camera.hasOwnership()
  }

  releaseCameraOwnership(): void {
    this.invalidatePendingCameraRequests()
    this.tweens.stopCameraMoves()
    this.camera.release()
  }

  /** Stops everything where it is and resets the portrait camera. */
  cancelAll(): void {
    this.latestByCharacter.clear()
    this.follow.cancel()
    this.tweens.stopAll()
    this.releaseCameraOwnership()
  }

  /** Completes what runs and outdates the requests in flight. */
  settleForSeek(): void {
    this.completeAnimations()
    this.latestByCharacter.clear()
    this.invalidatePendingCameraRequests()
  }

  private async apply(data: CharacterFocusData, token: symbol, isAfterEntry: boolean): Promise<void> {
    const { tweens, follow, writer } = this
    const ids = distinctCharacterIds(data.characterIds)
    if (ids.some((id) => this.latestByCharacter.get(id) !== token)) return
    const { blocking, ...timing } = resolveCharacterTransitionRuntime(data.transition)
    const focus = normalizeCharacterFocus(data)
    const follows = data.followMode === 'follow' && timing.durationMs > 0 && !isAfterEntry && !prefersReducedMotion()
    const movesCamera = this.latestForCamera === token
    const plan = movesCamera ? this.createCameraPlan(data, (id) => this.findSubject(id)) : undefined

    if (follows) {
      for (const id of ids) tweens.stop(id)
      return follow.start(ids, focus, plan, timing.durationMs)
    }

    for (const id of ids) follow.drop(id)
    const { cameraMove, characterMoves } = writer.batch(() => ({
      cameraMove: plan && tweens.moveCamera(plan, timing),
      characterMoves: ids.map((id, place) =>
        tweens.moveCharacter(id, { ...timing, focus, isAfterEntry, plan: place === 0 ? plan : undefined }),
      ),
    }))
    if (cameraMove && !(blocking && ids.length === 0)) {
      runInBackground(cameraMove, '非阻塞 camera-only focus transition 抛错(已吞掉)')
    }
    // Stopping the characters' tweens lets the script go on, even while the camera is still on its way.
    const moves = Promise.all(ids.length > 0 ? characterMoves : [blocking && cameraMove])
    if (blocking) await moves
    else runInBackground(moves, '非阻塞 focus transition 抛错(已吞掉)')
  }

  /** The first entry of the list steers the camera; an empty one steers nothing. */
  private createCameraPlan(data: CharacterFocusData, findSubject: FindSubject): FocusCameraPlan | undefined {
    const request = readFocusCameraRequest(data)
    const [id] = data.characterIds
    if (!request || id === '') return undefined
    const subject = id && request.motion === 'focus' ? findSubject(id) : undefined
    return this.camera.createPlan(request, normalizeCharacterFocus(data), subject)
  }

  /** A character on its way somewhere is framed where it will stand, which is also where a load finds it. */
  private findSubject(id: string): FocusSubject | undefined {
    const { stage } = this
    const { motion, placements, poses } = this.movers
    const sprite = stage.getStandingSprite(id)
    if (!sprite) return undefined
    const destinationX =
      placements.getDestinationX(id) ??
      poses.getDestinationX(id) ??
      motion.getDestinationX(id) ??
      stage.pendingLayoutBases.get(id)?.baseX
    return {
      x: destinationX ?? stage.beyondAnimations(id, () => readCurrentCharacterBase(stage, sprite).baseX),
      cameraDistance: stage.findEntry(id)?.cameraDistance,
    }
  }
}
