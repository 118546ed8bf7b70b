/*
 * Moves a box made of several registered elements in and out as numbered runs, of which at most
 * one is active. A request is skipped, joins the active run, or starts a new one, which continues
 * from the frozen frames of the run it replaces. A run starts a motion on each visible target and
 * settles when all of them have finished, or earlier when it is cut short. Settling puts the
 * targets in their end state and publishes a new snapshot to the subscribers. Single layers can
 * also move outside a run, so a run checks that a motion is still its own before ending it.
 */
import { createDeferred } from '@engine/base/deferred'
import { Listeners } from '@engine/base/listeners'
import { watchReducedMotion } from '@engine/base/reduced-motion'
import { onAbort } from '@engine/base/signals'
import type { MotionDirection, MotionFrame, VisualUIMotion } from '@engine/ui/visual-ui/motion'
import type { DialogueMotionPlan } from '@engine/ui/visual-ui/style-projection/motion-plan'
import { type ElementMotion, type MotionTargetOptions, MovingElement } from './moving-element'

export type DialoguePresentationIntent = 'show' | 'hide' | 'destroy'

export interface DialoguePresentationSnapshot {
  phase: 'absent' | 'entering' | 'visible' | 'exiting' | 'hidden'
  /** On screen: entering, visible or exiting. */
  present: boolean
  /**
   * During a show this turns true once the root's motions are over, which can be before the phase
   * reaches visible.
   */
  interactive: boolean
  /**
   * Counts the runs started, and goes up once more on disposal. A skipped request reports the
   * current number.
   */
  generation: number
  intent?: DialoguePresentationIntent
}

export interface PresentationRequest {
  intent: DialoguePresentationIntent
  plan: DialogueMotionPlan
  /**
   * Counts as true when left out. With false, a request that joins a run ends that run at once for
   * all its callers.
   */
  animated?: boolean
  /** Names what is shown. Requests of the same intent and identity share one run. */
  identity?: string
  /** Always starts a new run. */
  replay?: boolean
  signal?: AbortSignal
}

/**
 * The status tells how the run ended, not where the box is: an aborted show is cancelled, yet the
 * box stands visible.
 */
interface PresentationResult {
  status: 'finished' | 'cancelled' | 'skipped'
  intent: DialoguePresentationIntent
  generation: number
  reason?: string
}

interface Run {
  request: PresentationRequest
  generation: number
  /**
   * Lets an element that is registered later work out how far into its animation it has to begin.
   */
  startedAt: number
  motions: Map<MovingElement, ElementMotion>
  /**
   * Holds an entry for each caller that started or joined the run, so an abort by one of them ends
   * it for all.
   */
  stopListening: (() => void)[]
  promise: Promise<PresentationResult>
  resolve(result: PresentationResult): void
}

/**
 * Hide and destroy play the same exit and differ in the phase they leave behind.
 */
const END_PHASES = { show: 'visible', hide: 'hidden', destroy: 'absent' } as const

/** Moves the box in and out layer by layer. A newer request takes over from the frames on screen; none ever rejects. */
export class DialoguePresentationController {
  private snapshot: DialoguePresentationSnapshot = {
    phase: 'absent',
    present: false,
    interactive: false,
    generation: 0,
  }
  private readonly listeners = new Listeners('[DialoguePresentation] listener error:')
  private readonly targets = new Map<HTMLElement, MovingElement>()
  /**
   * Callbacks compare their run with this one, so a promise that resolves late cannot touch the
   * run that came after.
   */
  private active: Run | null = null
  private generation = 0
  private isDisposed = false
  /**
   * The plan of the last request that was not refused, used for single layers when the caller
   * passes none.
   */
  private plan: DialogueMotionPlan | null = null
  private readonly stopWatching = watchReducedMotion((reduced) => reduced && this.finishCurrent())

  getSnapshot(): DialoguePresentationSnapshot {
    return this.snapshot
  }

  subscribe(listener: () => void): () => void {
    return this.listeners.add(listener)
  }

  /** An element that arrives while the box is entering catches up with the others. Returns the remover. */
  registerTarget(options: MotionTargetOptions): () => void {
    if (this.isDisposed) return () => {}
    const { element } = options
    // The former target lets go of the element first, or remains of its motion could pass for the
    // element's own style.
    this.targets.get(element)?.restore()
    const target = new MovingElement(options)
    this.targets.set(element, target)

    const run = this.active
    // An element that arrives 120 ms into a run starts 120 ms into its own animation. In a box
    // that stands visible, it is left as it is.
    if (!this.isBoxUp) target.conceal()
    else if (run && target.isVisible()) this.startTarget(run, target, undefined, Date.now() - run.startedAt)

    return () => {
      // A remover from an earlier registration must not remove the target that has since replaced
      // it for the same element.
      if (this.targets.get(element) !== target) return
      this.targets.delete(element)
      target.restore()
    }
  }

  request(request: PresentationRequest): Promise<PresentationResult> {
    const { intent, signal } = request
    if (this.isDisposed) return this.skip(intent, 'disposed')
    if (signal?.aborted) return this.skip(intent, 'aborted')
    // Comes after the two refusals, so a disposed controller or an aborted signal leaves the
    // former plan in place.
    this.plan = request.plan

    const run = this.active
    if (!run) {
      // A hidden box is not present, so a destroy needs no motion there: showEnd just takes the
      // phase from hidden to absent, under the same generation.
      const isThere = this.snapshot.phase === END_PHASES[intent] || (intent === 'destroy' && !this.snapshot.present)
      if (request.replay || !isThere) return this.startRun(request)
      this.showEnd(intent, this.generation)
      return this.skip(intent)
    }
    if (run.request.intent === intent && run.request.identity === request.identity && !request.replay) {
      return this.join(run, request)
    }
    // The exit on screen serves both, so the run goes on and only its intent changes. settle reads
    // the intent at the end and lands on absent instead of hidden.
    if (run.request.intent === 'hide' && intent === 'destroy') {
      run.request.intent = intent
      this.publish({ ...this.snapshot, intent })
      return this.join(run, request)
    }
    // The frames are taken before any new motion starts, so each layer goes on from where it is
    // seen.
    const frames = new Map([...this.targets.values()].map((target) => [target, target.freeze()]))
    // Uses close and not settle, which would jump the elements to the end state of the old run
    // before the new one begins.
    this.close(run, 'cancelled', 'superseded')
    return this.startRun(request, frames)
  }

  finishCurrent(): void {
    for (const target of this.targets.values()) target.finish()
    if (this.active) this.settle(this.active, 'finished')
  }

  /**
   * The motions are dropped, but the box still lands on the end state of the intent: a cancelled
   * hide leaves it hidden.
   */
  cancelCurrent(reason = 'cancelled'): void {
    for (const target of this.targets.values()) if (target.motion) target.restore()
    if (this.active) this.settle(this.active, 'cancelled', reason)
  }

  async enterTarget(id: string, plan = this.plan, animated = true, element?: HTMLElement): Promise<void> {
    if (this.isBoxUp) await this.animateTarget(id, 'enter', plan, animated, element)
  }

  exitTarget(id: string, plan = this.plan, animated = true, element?: HTMLElement): Promise<void> {
    return this.animateTarget(id, 'exit', plan, animated, element)
  }

  dispose(): void {
    if (this.isDisposed) return
    // Set before anything is published, so a listener that reacts with a new request is refused.
    this.isDisposed = true
    this.cancelCurrent('disposed')
    for (const target of this.targets.values()) target.restore()
    this.targets.clear()
    this.stopWatching()
    // Published before the listeners are cleared, so that subscribers still hear that the box is
    // gone.
    this.publish({ phase: 'absent', present: false, interactive: false, generation: ++this.generation })
    this.listeners.clear()
  }

  private get isBoxUp(): boolean {
    return this.snapshot.present && this.snapshot.phase !== 'exiting'
  }

  private async skip(intent: DialoguePresentationIntent, reason?: string): Promise<PresentationResult> {
    return { status: 'skipped', intent, generation: this.generation, ...(reason && { reason }) }
  }

  private join(run: Run, { signal, animated }: PresentationRequest): Promise<PresentationResult> {
    this.cancelOnAbort(run, signal)
    if (animated === false) this.settle(run, 'finished')
    return run.promise
  }

  private startRun(
    request: PresentationRequest,
    frames?: ReadonlyMap<MovingElement, MotionFrame | undefined>,
  ): Promise<PresentationResult> {
    const run = createRun(request, ++this.generation)
    // Has to be set before cancelOnAbort, which attaches the signal to the active run only.
    this.active = run
    for (const target of this.targets.values()) {
      if (target.isVisible()) this.startTarget(run, target, frames?.get(target))
      else if (target.motion) target.restore()
    }
    this.cancelOnAbort(run, request.signal)

    const { intent } = request
    const motions = [...run.motions]
    const rootMotions = motions.filter(([target]) => target.isRoot)
    const allFinished = (list: typeof motions) => Promise.all(list.map(([, motion]) => motion.finished))
    this.publish({
      phase: intent === 'show' ? 'entering' : 'exiting',
      present: true,
      interactive: intent === 'show' && rootMotions.length === 0,
      generation: run.generation,
      intent,
    })

    if (intent === 'show' && rootMotions.length > 0) {
      void allFinished(rootMotions).then(() => {
        // The root's motion also resolves when a newer request cuts it short, and then the
        // snapshot belongs to another run.
        if (this.active === run) this.publish({ ...this.snapshot, interactive: true })
      })
    }
    // Without motions the run settles within this call, so subscribers hear the entering or
    // exiting phase and then the end phase right after it.
    if (motions.length === 0) this.settle(run, 'finished')
    else void allFinished(motions).then(() => this.settle(run, 'finished'))
    return run.promise
  }

  private startTarget(run: Run, target: MovingElement, from?: MotionFrame, elapsedMs = 0): void {
    const { intent, plan, animated = true } = run.request
    const direction = intent === 'show' ? 'enter' : 'exit'
    const animation = animationOf(plan, target, direction)
    // The elapsed time is kept from going below zero, because the wall clock can be set back
    // during a run.
    const start = { animated: animated && plan.enabled, from, elapsedMs: Math.max(0, elapsedMs) }
    // A target that the plan does not animate goes back to its own style and does not hold up the
    // end of the run.
    if (!animation) target.restore()
    const motion = animation && target.start(animation, direction, start)
    if (motion) run.motions.set(target, motion)
  }

  private async animateTarget(
    id: string,
    direction: MotionDirection,
    plan: DialogueMotionPlan | null,
    animated: boolean,
    element?: HTMLElement,
  ): Promise<void> {
    if (!plan) return
    // Several elements may share an id. All of them move unless the caller names one.
    const chosen = [...this.targets.values()].filter(
      (target) => target.id === id && (!element || target.element === element),
    )
    const ends = chosen.map((target) => {
      const animation = animationOf(plan, target, direction)
      if (!animation) return undefined
      // A layer already moving this way is waited for, not started over.
      if (target.motion?.direction === direction) return target.motion.finished
      return target.start(animation, direction, { animated: animated && plan.enabled, from: target.freeze() })?.finished
    })
    await Promise.all(ends)
  }

  private cancelOnAbort(run: Run, signal?: AbortSignal): void {
    if (this.active === run) run.stopListening.push(onAbort(signal, () => this.cancelCurrent('aborted')))
  }

  private settle(run: Run, status: 'finished' | 'cancelled', reason?: string): void {
    // A run can be ended by its motions and by a call from outside. The first to arrive closes it,
    // and later ones stop here.
    if (this.active !== run) return
    // A target may have gone on to a motion of its own, which is not the run's to end.
    for (const [target, motion] of run.motions) if (target.motion === motion) target.finish()
    this.close(run, status, reason)
    this.showEnd(run.request.intent, run.generation)
  }

  /**
   * Resolves the callers and drops the abort listeners, but leaves elements and snapshot alone.
   * The caller decides whether an end state or a new run follows.
   */
  private close(run: Run, status: 'finished' | 'cancelled', reason?: string): void {
    this.active = null
    for (const stop of run.stopListening) stop()
    run.resolve({ status, intent: run.request.intent, generation: run.generation, ...(reason && { reason }) })
  }

  private showEnd(intent: DialoguePresentationIntent, generation: number): void {
    const isShown = intent === 'show'
    for (const target of this.targets.values()) {
      // A layer that is still in a motion of its own keeps it.
      if (isShown && !target.motion) target.restore()
      if (!isShown && target.isRoot) target.conceal()
    }
    this.publish({ phase: END_PHASES[intent], present: isShown, interactive: isShown, generation, intent })
  }

  private publish(snapshot: DialoguePresentationSnapshot): void {
    // Stored before the listeners are told, because they get no argument and have to call
    // getSnapshot.
    this.snapshot = snapshot
    this.listeners.notify()
  }
}

function createRun(request: PresentationRequest, generation: number): Run {
  const { promise, resolve } = createDeferred<PresentationResult>()
  const startedAt = Date.now()
  // The request is copied, since a hide that becomes a destroy changes its intent and the caller's
  // object must not change with it.
  return { request: { ...request }, generation, startedAt, motions: new Map(), stopListening: [], promise, resolve }
}

function animationOf(
  plan: DialogueMotionPlan,
  target: MovingElement,
  direction: MotionDirection,
): VisualUIMotion | undefined {
  return target.isRoot ? plan.root[direction] : plan.targets.find(({ id }) => id === target.id)?.animation[direction]
}
