import { createDeferred } from '@engine/base/deferred'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import {
  type MotionDirection,
  type MotionFrame,
  type VisualUIMotion,
  visualUIMotionFrames,
} from '@engine/ui/visual-ui/motion'
import { DIALOGUE_MOTION_ROOT_ID } from '@engine/ui/visual-ui/style-projection/motion-plan'
import { type FramePlayback, playFrames, remainingMs } from './frame-playback'
import { compose, OwnedStyle, readFrame } from './owned-style'

const MOTION_STATE_ATTRIBUTE = 'data-dialogue-motion-state'

export interface MotionTargetOptions {
  id: string
  element: HTMLElement
  /** False while the element is not shown; it then takes no part in the motion of the box. */
  visible?: () => boolean
  /** Layer pixels for one design pixel. */
  scale?: number
  /** Made inert during motion; the element itself by default. */
  interactionElement?: HTMLElement
}

export interface ElementMotion {
  readonly direction: MotionDirection
  /** Resolves however the motion ends. */
  readonly finished: Promise<void>
}

interface MotionStart {
  animated: boolean
  /** The frame on screen of a motion that this one takes over. */
  from?: MotionFrame
  elapsedMs?: number
}

interface RunningMotion extends ElementMotion {
  to: MotionFrame
  stop(): void
}

/** One element of the box, and the one motion it may be in. */
export class MovingElement {
  readonly id: string
  readonly element: HTMLElement
  private readonly style: OwnedStyle
  private running: RunningMotion | null = null

  constructor(private readonly options: MotionTargetOptions) {
    this.id = options.id
    this.element = options.element
    this.style = new OwnedStyle(options.element)
  }

  get isRoot(): boolean {
    return this.id === DIALOGUE_MOTION_ROOT_ID
  }

  get motion(): ElementMotion | null {
    return this.running
  }

  isVisible(): boolean {
    return this.options.visible?.() !== false
  }

  /** Null when the element has reached its end at once. */
  start(animation: VisualUIMotion, direction: MotionDirection, start: MotionStart): ElementMotion | null {
    this.restore()
    const animated = start.animated && !prefersReducedMotion() && this.element.isConnected
    // An entrance ends on the element's own styles, so there is no frame to work out.
    if (!animated && direction === 'enter') return null
    const playback = this.planPlayback(animation, direction, start)
    if (!animated || remainingMs(playback) === 0) {
      if (direction === 'exit') this.style.writeFrame(playback.to)
      return null
    }

    const unmark = this.markAsMoving(direction)
    const stopPlayback = playFrames(this.element, this.style, playback, () => this.finish())
    const { promise: finished, resolve } = createDeferred()
    const stop = () => {
      this.running = null
      stopPlayback()
      unmark()
      resolve()
    }
    this.running = { direction, finished, to: playback.to, stop }
    return this.running
  }

  finish(): void {
    const { running } = this
    running?.stop()
    if (running?.direction === 'enter') this.style.restoreAll()
    else if (running) this.style.writeFrame(running.to)
  }

  /** Stops a motion where it stands and returns that frame. */
  freeze(): MotionFrame | undefined {
    if (!this.running) return undefined
    const frame = readFrame(this.element)
    this.running.stop()
    this.style.writeFrame(frame)
    return frame
  }

  /** Ends any motion and leaves the element as the view styled it. */
  restore(): void {
    this.running?.stop()
    this.style.restoreAll()
  }

  conceal(): void {
    this.style.write('opacity', '0')
  }

  private planPlayback(animation: VisualUIMotion, direction: MotionDirection, start: MotionStart): FramePlayback {
    const baseline = readFrame(this.element)
    const frames = visualUIMotionFrames(animation, direction, this.options.scale, this.isRoot)
    const from = start.from ?? compose(frames.from, baseline)
    const end = compose(frames.to, baseline)
    // A fade that takes over from a slide fades where it stands, and does not slide back.
    const onlyFades = direction === 'exit' && animation.preset === 'fade' && animation.motion !== 'zoom-blur'
    return {
      from,
      to: onlyFades ? { ...from, opacity: end.opacity } : end,
      easing: frames.easing,
      durationMs: animation.durationMs,
      delayMs: start.from ? 0 : animation.delayMs,
      elapsedMs: start.elapsedMs ?? 0,
    }
  }

  private markAsMoving(direction: MotionDirection): () => void {
    const { element, interactionElement = element } = this.options
    const wasInert = interactionElement.hasAttribute('inert')
    element.setAttribute(MOTION_STATE_ATTRIBUTE, direction)
    interactionElement.setAttribute('inert', '')
    return () => {
      element.removeAttribute(MOTION_STATE_ATTRIBUTE)
      if (!wasInert) interactionElement.removeAttribute('inert')
    }
  }
}
