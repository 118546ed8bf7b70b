import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { PortraitCameraState } from '@engine/types/camera'
import type { CharacterFocusData } from '@engine/types/character'
import type { StageCharacterFocus } from '@engine/types/stage'
import { isDefaultFocus, isSameFocus } from '../../direction/stage-character-focus'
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

interface FocusRequest {
  data: CharacterFocusData
  ids: readonly string[]
  focus: StageCharacterFocus
  plan?: FocusCameraPlan
}

/** Brings characters into focus and turns the portrait camera to them: at once, by a tween, or on springs. */
export class CharacterFocusControl {
  private readonly writer: FocusWriter
  private readonly camera: FocusCamera
  private readonly tweens: FocusTweens
  private readonly follow: FocusFollow
  private readonly latestByCharacter = new Map<string, FocusRequest>()
  /** Until their characters have entered. */
  private readonly waiting = new Set<FocusRequest>()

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
    const plan = this.createCameraPlan(data, (id) => this.findSubject(id))
    const request = { data, ids, focus: normalizeCharacterFocus(data), plan }
    for (const id of ids) {
      this.passWaitingFocus(id)
      this.latestByCharacter.set(id, request)
    }

    const followsEntry = data.waitForCharacterEntry === true
    const hasToWait = followsEntry && ids.some((id) => motion.isRunning(id))
    const applied = hasToWait
      ? this.applyAfterEntry(request)
      : this.apply(request, followsEntry && data.followMode !== 'follow')
    // Sorts the characters by where they go now. What follows at once may leave them in that order for good.
    this.stage.director.renderNow()
    const isAwaited = data.blockUntilCharacterEntry || resolveCharacterTransitionRuntime(data.transition).blocking
    if (!hasToWait || isAwaited) return applied
    runInBackground(applied, '入场后非阻塞 focus transition 抛错(已吞掉)')
  }

  /** The camera's part of a replayed request, at once. The seek knows where its characters stand, sprites or not. */
  moveCameraForSeek(data: CharacterFocusData, findSubject: FindSubject): void {
    const plan = this.createCameraPlan(data, findSubject)
    const move = plan && this.camera.begin(plan)
    if (move) this.camera.apply(move, 1, true)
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
    return this.getWaitingFocus(id) ?? this.tweens.getTarget(id) ?? this.follow.getTarget(id)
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

  /** The character is leaving: its focus stays as it is. The camera still goes where the character has sent it. */
  invalidateTarget(id: string): void {
    this.latestByCharacter.delete(id)
    this.follow.drop(id)
    this.tweens.stop(id)
  }

  /** Requests in flight lose their camera part. */
  invalidatePendingCameraRequests(): void {
    this.camera.dropWaitingPlan()
  }

  getArrivingCamera(): PortraitCameraState {
    return this.camera.getArrivingCamera()
  }

  hasPortraitFocusCameraOwnership(): boolean {
    return this.camera.hasOwnership()
  }

  releaseCameraOwnership(): void {
    this.tweens.stopCameraMoves()
    this.camera.release()
  }

  /** Stops everything where it is and resets the portrait camera. */
  cancelAll(): void {
    this.latestByCharacter.clear()
    this.waiting.clear()
    this.follow.cancel()
    this.tweens.stopAll()
    this.releaseCameraOwnership()
  }

  /** A seek starts from the end of everything that has been requested. */
  settleForSeek(): void {
    for (const request of this.waiting) {
      runInBackground(this.apply(request, false), '入场后非阻塞 focus transition 抛错(已吞掉)')
    }
    this.waiting.clear()
    this.completeAnimations()
    this.latestByCharacter.clear()
  }

  /**
   * For a request that comes before the one that waits is applied. Whoever has been in focus stays out of the camera's
   * zoom, which must not depend on whether there was time to show it.
   */
  private passWaitingFocus(id: string): void {
    const waiting = this.getWaitingFocus(id)
    if (!waiting || isDefaultFocus(waiting) || !this.stage.isCameraBound(id) || this.stage.findEntry(id)?.focus) return
    const { cameraZoomAffectsScale } = waiting
    this.stage.director.stageCharacter.restoreCharacterFocus(id, normalizeCharacterFocus({ cameraZoomAffectsScale }))
  }

  private getWaitingFocus(id: string): StageCharacterFocus | undefined {
    const request = this.latestByCharacter.get(id)
    return request && this.waiting.has(request) ? request.focus : undefined
  }

  private async applyAfterEntry(request: FocusRequest): Promise<void> {
    this.waiting.add(request)
    await this.movers.motion.waitForCharacterEntryAnimations(request.ids)
    if (this.waiting.delete(request)) await this.apply(request, true)
  }

  /** Leaves out the characters that have left or have had another request since. */
  private async apply(request: FocusRequest, isAfterEntry: boolean): Promise<void> {
    const { tweens, follow, writer, camera } = this
    const { data, focus, plan } = request
    const ids = request.ids.filter((id) => this.latestByCharacter.get(id) === request)
    const { blocking, ...timing } = resolveCharacterTransitionRuntime(data.transition)
    const follows = data.followMode === 'follow' && timing.durationMs > 0 && !isAfterEntry && !prefersReducedMotion()
    const cameraMove = plan && camera.begin(plan)

    if (follows) {
      for (const id of ids) tweens.stop(id)
      return follow.start(ids, focus, cameraMove, timing.durationMs)
    }

    for (const id of ids) follow.drop(id)
    const { cameraArrival, characterMoves } = writer.batch(() => ({
      cameraArrival: cameraMove && tweens.moveCamera(cameraMove, timing),
      characterMoves: ids.map((id) => {
        const steeredMove = id === request.ids[0] ? cameraMove : undefined
        return tweens.moveCharacter(id, { ...timing, focus, isAfterEntry, cameraMove: steeredMove })
      }),
    }))
    const isForCameraOnly = request.ids.length === 0
    if (cameraArrival && !(blocking && isForCameraOnly)) {
      runInBackground(cameraArrival, '非阻塞 camera-only focus transition 抛错(已吞掉)')
    }
    // Stopping the characters' tweens lets the script go on, even while the camera is still on its way.
    const moves = Promise.all(isForCameraOnly ? [blocking && cameraArrival] : characterMoves)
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
      x: destinationX ?? readCurrentCharacterBase(stage, sprite).baseX,
      cameraDistance: stage.findEntry(id)?.cameraDistance,
    }
  }
}
