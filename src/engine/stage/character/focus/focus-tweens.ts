import type { FrameAnimation } from '@engine/application/render/frame-animation'
import { lerp, positiveOr } from '@engine/base/numbers'
import { keysOf } from '@engine/base/records'
import type { CharacterBase, CharacterFocusInput, StageCharacterFocus } from '@engine/types/stage'
import { isSameFocus } from '../../direction/stage-character-focus'
import { computeCharacterCameraBase, getRegisteredCharacterBase, readCurrentCharacterBase } from '../camera-bases'
import type { CharacterStage } from '../character-stage'
import type { FocusCamera, FocusCameraMove } from './focus-camera'
import {
  createCharacterFocusStepInput,
  normalizeCharacterFocus,
  readCurrentFocus,
  resolveFocusDistance,
} from './focus-values'
import type { FocusWriter } from './focus-writer'

const SAME_BASE_TOLERANCE = 0.000001

interface FocusTiming {
  durationMs: number
  easing: string
}

interface CharacterFocusTween extends FocusTiming {
  focus: StageCharacterFocus
  /** The camera movement that this character steers. */
  cameraMove?: FocusCameraMove
  isAfterEntry: boolean
}

/** Writes the character's base for that progress. */
type CharacterFocusBaseHandoff = (progress: number) => void

interface RunningTween {
  animation: FrameAnimation
  focus?: StageCharacterFocus
  handoff?: CharacterFocusBaseHandoff
}

/**
 * Focus changes that run from start to end in a given time. The camera has a tween of its own, so it still arrives,
 * as it does in a load, when the character that steers it leaves or gets another focus on the way.
 */
export class FocusTweens {
  private readonly characters = new Map<string, RunningTween>()
  private readonly cameraMoves = new Set<FrameAnimation>()

  constructor(
    private readonly stage: CharacterStage,
    private readonly writer: FocusWriter,
    private readonly camera: FocusCamera,
  ) {}

  /** Resolves when the movement ends or is stopped. */
  async moveCamera(move: FocusCameraMove, { durationMs, easing }: FocusTiming): Promise<void> {
    const write = (progress: number, isLast: boolean) => this.camera.apply(move, progress, isLast)
    if (durationMs === 0) return write(1, true)
    const animation = this.stage.animate({ durationMs, easing, write }, this.writer.clock)
    this.cameraMoves.add(animation)
    await animation.finished
    this.cameraMoves.delete(animation)
  }

  /** Resolves when the tween ends or is stopped. */
  async moveCharacter(id: string, tween: CharacterFocusTween): Promise<void> {
    const { stage, writer } = this
    const { focus, durationMs, easing } = tween
    this.stop(id)
    const final = createCharacterFocusStepInput(id, focus)
    if (durationMs === 0) return writer.writeFocus(final)
    if (!stage.isCameraBound(id)) {
      // Nothing shows the focus of an unbound character, and a binding or a show must not find it halfway.
      writer.writeFocus(final)
      return this.run(id, { animation: stage.animate({ durationMs, write() {} }, writer.clock) })
    }

    const stepAt = this.createInterpolation(id, tween)
    const handoff = tween.isAfterEntry && stepAt ? this.createBaseHandoff(id, stepAt(0)) : undefined
    const write = (progress: number, isLast: boolean) => {
      handoff?.(progress)
      const input = isLast ? final : stepAt?.(progress)
      if (input) writer.writeFocus(input)
    }
    // Without a focus it would be drawn in the camera's zoom for one frame, which the first step takes it out of.
    if (tween.isAfterEntry || !stage.findEntry(id)?.focus) write(0, false)
    return this.run(id, { animation: stage.animate({ durationMs, easing, write }, writer.clock), focus, handoff })
  }

  getTarget(id: string): StageCharacterFocus | undefined {
    const running = this.characters.get(id)
    return running?.animation.isAlive() ? running.focus : undefined
  }

  /** The focus stays where it is; a base that was being handed over returns to its stable value. */
  stop(id: string): void {
    const running = this.characters.get(id)
    if (!running?.animation.isAlive()) return
    running.animation.cancel()
    running.handoff?.(1)
  }

  stopCameraMoves(): void {
    for (const animation of this.cameraMoves) animation.cancel()
  }

  stopAll(): void {
    for (const id of this.characters.keys()) this.stop(id)
    this.stopCameraMoves()
  }

  /** Every tween jumps to its end. */
  settleAll(): void {
    for (const { animation } of this.characters.values()) animation.settle()
    for (const animation of this.cameraMoves) animation.settle()
  }

  private async run(id: string, tween: RunningTween): Promise<void> {
    this.characters.set(id, tween)
    await tween.animation.finished
    if (this.characters.get(id) === tween) this.characters.delete(id)
  }

  /**
   * The returned function fills one record anew on each call. It is undefined when the focus stays as it is: steps would
   * give a character without a focus one, and so take it out of the camera's zoom, which a cut or a load does not.
   */
  private createInterpolation(id: string, { focus: to, cameraMove }: CharacterFocusTween) {
    const { stage } = this
    const from = readCurrentFocus(stage, id)
    if (isSameFocus(from, to)) return undefined
    const fromDistance = resolveFocusDistance(stage, id, from)
    const toDistance = resolveFocusDistance(stage, id, to)
    const fromZoom = cameraMove?.fromZoom ?? positiveOr(stage.director.getSnapshot().portraitCamera.zoom, 1)
    const toZoom = cameraMove?.plan.zoom ?? fromZoom
    // It is the size on screen that changes evenly, whatever the zoom contributes to it.
    // The zoom scales a character without a focus too, so that one is not to shrink first.
    const isZoomed = from.cameraZoomAffectsScale || (to.cameraZoomAffectsScale && !stage.findEntry(id)?.focus)
    const fromSize = from.focusScale * (isZoomed ? fromZoom : 1)
    const toSize = to.focusScale * (to.cameraZoomAffectsScale ? toZoom : 1)

    const input = createCharacterFocusStepInput(id, to)
    return (progress: number): CharacterFocusInput => {
      const zoom = to.cameraZoomAffectsScale ? lerp(fromZoom, toZoom, progress) : 1
      input.centerStrength = lerp(from.centerStrength, to.centerStrength, progress)
      input.focusDistance = lerp(fromDistance, toDistance, progress)
      input.focusScale = lerp(fromSize, toSize, progress) / zoom
      return input
    }
  }

  /**
   * Keeps the sprite as its entry left it when the focus's first step would show it otherwise, and glides from there.
   * Only the fields that differ are written, so a move that begins meanwhile keeps the others.
   */
  private createBaseHandoff(id: string, start: CharacterFocusInput): CharacterFocusBaseHandoff | undefined {
    const { stage } = this
    const sprite = stage.getStandingSprite(id)
    if (!sprite || !stage.isCameraBound(id)) return undefined
    const stableBase = readCurrentCharacterBase(stage, sprite)
    const focus = normalizeCharacterFocus(start)
    const startBase = computeCharacterCameraBase(stage, sprite, {
      entry: stage.findEntry(id),
      cameraBound: true,
      focus,
      baseDistance: focus.focusDistance,
    })
    const fields = keysOf(stableBase).filter((key) => Math.abs(startBase[key] - stableBase[key]) > SAME_BASE_TOLERANCE)
    if (fields.length === 0) return undefined

    const base: Partial<CharacterBase> = Object.fromEntries(fields.map((field) => [field, stableBase[field]]))
    return (progress) => {
      const registered = getRegisteredCharacterBase(stage, id) ?? base
      for (const field of keysOf(base)) {
        if (registered[field] === base[field]) base[field] = lerp(stableBase[field], startBase[field], 1 - progress)
        // Something has laid the character out anew meanwhile, as an expression of another size does.
        else delete base[field]
      }
      stage.director.preRegisterCharacterBase(id, base)
    }
  }
}
