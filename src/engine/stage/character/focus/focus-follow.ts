import { FrameAnimation } from '@engine/application/render/frame-animation'
import {
  createFollowChannel,
  type FollowChannel,
  followOmegaForDuration,
  isFollowChannelSettled,
  stepFollowChannel,
} from '@engine/base/follow-channel'
import { clamp } from '@engine/base/numbers'
import type { PortraitCameraPatch } from '@engine/types/camera'
import type { CharacterFocusInput, StageCharacterFocus } from '@engine/types/stage'
import { isSameFocus } from '../../direction/stage-character-focus'
import type { CharacterStage } from '../character-stage'
import type { FocusCamera, FocusCameraMove } from './focus-camera'
import { createCharacterFocusStepInput, readCurrentFocus, resolveFocusDistance } from './focus-values'
import type { FocusWriter } from './focus-writer'

/** After a stall, such as a hidden tab, the springs go on instead of jumping. */
const MAX_STEP_SECONDS = 0.1
const MIN_ZOOM = 0.01
const SETTLED_WITHIN = { offsetX: 0.05, zoom: 0.0001, depthBlur: 0.001, character: 0.0001 }

interface FollowedCharacter {
  centerStrength: FollowChannel
  focusDistance: FollowChannel
  focusScale: FollowChannel
  final: StageCharacterFocus
  /** Filled anew on every frame. */
  input: CharacterFocusInput
}

interface FollowedCamera {
  move: FocusCameraMove
  offsetX: FollowChannel
  zoom?: FollowChannel
  depthBlur?: FollowChannel
  /** Filled anew on every frame. */
  patch: PortraitCameraPatch
}

/** Focus on springs: a new request only moves their targets, so a quick change of speakers is one glide. */
export class FocusFollow {
  private readonly characters = new Map<string, FollowedCharacter>()
  private followedCamera?: FollowedCamera
  private animation?: FrameAnimation
  private omega = 0
  private lastFrameMs?: number

  constructor(
    private readonly stage: CharacterStage,
    private readonly writer: FocusWriter,
    private readonly camera: FocusCamera,
  ) {}

  start(ids: readonly string[], focus: StageCharacterFocus, move: FocusCameraMove | undefined, durationMs: number) {
    this.omega = followOmegaForDuration(durationMs)
    if (move) this.followCamera(move)
    for (const id of ids) this.followCharacter(id, focus)
    if (this.animation?.isAlive()) return
    this.lastFrameMs = undefined
    this.animation = new FrameAnimation(this.writer.clock, {
      step: (elapsedMs) => this.step(elapsedMs),
      settle: () => this.finish(),
    })
  }

  getTarget(id: string): StageCharacterFocus | undefined {
    return this.characters.get(id)?.final
  }

  /** The character stays where it is; the rest goes on. */
  drop(id: string): void {
    this.characters.delete(id)
  }

  /** Writes the exact targets. */
  finish(): void {
    for (const [id, { final }] of this.characters) this.writer.writeFocus(createCharacterFocusStepInput(id, final))
    if (this.followedCamera) this.camera.apply(this.followedCamera.move, 1, true)
    this.cancel()
  }

  /** Everything stays where it is. */
  cancel(): void {
    this.animation?.cancel()
    this.characters.clear()
    this.followedCamera = undefined
  }

  private followCamera(move: FocusCameraMove): void {
    const running = this.followedCamera?.move.plan === move.replaced ? this.followedCamera : undefined
    const { offsetX, zoom, depthBlur, targets, focalDistance, depthBlurBackground } = move.plan
    this.followedCamera = {
      move,
      offsetX: aim(running?.offsetX, move.fromOffsetX, offsetX),
      zoom: zoom === undefined ? undefined : aim(running?.zoom, move.fromZoom, zoom),
      depthBlur: depthBlur === undefined ? undefined : aim(running?.depthBlur, move.fromDepthBlur, depthBlur),
      patch: { targets, focalDistance, depthBlurBackground },
    }
  }

  private followCharacter(id: string, final: StageCharacterFocus): void {
    const { stage } = this
    const running = this.characters.get(id)
    const current = readCurrentFocus(stage, id)
    // Steps would give a character without a focus one, which a cut or a load does not. Those of an unbound character
    // would not show, and a binding or a show must not find it halfway.
    if (!running && (isSameFocus(current, final) || !stage.isCameraBound(id))) {
      this.writer.writeFocus(createCharacterFocusStepInput(id, final))
      return
    }
    const fromDistance = resolveFocusDistance(stage, id, current)
    this.characters.set(id, {
      centerStrength: aim(running?.centerStrength, current.centerStrength, final.centerStrength),
      focusDistance: aim(running?.focusDistance, fromDistance, resolveFocusDistance(stage, id, final)),
      focusScale: aim(running?.focusScale, current.focusScale, final.focusScale),
      final,
      input: createCharacterFocusStepInput(id, final),
    })
    // Without a focus it would be drawn in the camera's zoom for one frame, which the first step takes it out of.
    if (!stage.findEntry(id)?.focus) {
      const { cameraZoomAffectsScale } = final
      const start = { ...current, focusDistance: fromDistance, cameraZoomAffectsScale }
      this.writer.writeFocus(createCharacterFocusStepInput(id, start))
    }
  }

  /** Returns whether the follow is over. */
  private step(elapsedMs: number): boolean {
    if (this.followedCamera && !this.camera.isCurrent(this.followedCamera.move)) this.followedCamera = undefined
    const seconds = clamp((elapsedMs - (this.lastFrameMs ?? elapsedMs)) / 1000, 0, MAX_STEP_SECONDS)
    this.lastFrameMs = elapsedMs

    const camera = this.followedCamera
    let moving =
      this.advance(camera?.offsetX, seconds, SETTLED_WITHIN.offsetX) +
      this.advance(camera?.zoom, seconds, SETTLED_WITHIN.zoom) +
      this.advance(camera?.depthBlur, seconds, SETTLED_WITHIN.depthBlur)
    for (const { centerStrength, focusDistance, focusScale } of this.characters.values()) {
      moving +=
        this.advance(centerStrength, seconds, SETTLED_WITHIN.character) +
        this.advance(focusDistance, seconds, SETTLED_WITHIN.character) +
        this.advance(focusScale, seconds, SETTLED_WITHIN.character)
    }
    if (moving === 0) this.finish()
    else if (seconds > 0) this.writeFrame()
    return moving === 0
  }

  /** Returns 1 while the channel still moves. */
  private advance(channel: FollowChannel | undefined, seconds: number, tolerance: number): 0 | 1 {
    if (!channel) return 0
    stepFollowChannel(channel, this.omega, seconds)
    return isFollowChannelSettled(channel, this.omega, tolerance) ? 0 : 1
  }

  /** A spring that is aimed anew can overshoot. The director limits the focus values, but not the camera's. */
  private writeFrame(): void {
    for (const { input, centerStrength, focusDistance, focusScale } of this.characters.values()) {
      input.centerStrength = centerStrength.value
      input.focusDistance = focusDistance.value
      input.focusScale = focusScale.value
      this.writer.writeFocus(input)
    }
    if (!this.followedCamera) return
    const { patch, offsetX, zoom, depthBlur } = this.followedCamera
    patch.offsetX = offsetX.value
    if (zoom) patch.zoom = Math.max(MIN_ZOOM, zoom.value)
    if (depthBlur) patch.depthBlurStrength = Math.max(0, depthBlur.value)
    this.writer.writeCamera(patch)
  }
}

/** A running channel keeps its value and its velocity. */
function aim(running: FollowChannel | undefined, from: number, target: number): FollowChannel {
  return running ? { ...running, target } : createFollowChannel(from, target)
}
