import { prefersReducedMotion, watchReducedMotion } from '@engine/base/reduced-motion'
import { onAbort } from '@engine/base/signals'
import { scheduleLongTimeout } from '@engine/base/timeouts'
import type { QEVEngine } from '@engine/types/engine'
import type { MotionDirection } from '@engine/ui/visual-ui/motion'
import { DIALOGUE_MOTION_ROOT_ID, type DialogueMotionPlan } from '@engine/ui/visual-ui/style-projection/motion-plan'
import { getDialogueMotionPlan, subscribeDialoguePortraitVisualUIOverride } from '../style/binding'
import type { MotionTargetOptions } from './moving-element'
import {
  DialoguePresentationController,
  type DialoguePresentationIntent,
  type DialoguePresentationSnapshot,
  type PresentationRequest,
} from './presentation-controller'
import { SlotFades } from './slot-fades'

/** The layers that the slot fades may have left transparent. */
const FADED_LAYERS = new Set(['dialogue-frame', 'dialogue-text', 'dialogue-name', 'dialogue-backdrop'])

/** `key` is a target's id, its role, or the root's id. */
type DialogueMotionElement = Omit<MotionTargetOptions, 'id'> & { key: string }

interface MovingBox {
  hasLine(): boolean
  isHidden(): boolean
  onPresentationChanged(): void
}

/** How the box comes and goes: by the motion plan of the style in force or, without one, by the slot fades. */
export class DialogueBoxMotion {
  /** False from the start of a line under a plan until its text may begin. */
  contentHasStarted = true

  private readonly fades: SlotFades
  private readonly presentation = new DialoguePresentationController()
  private plan: DialogueMotionPlan | null
  /** Each element with the remover of its binding to the present plan. */
  private readonly bindings = new Map<DialogueMotionElement, (() => void) | undefined>()
  private settleContentWait: ((hasStarted: boolean) => void) | null = null
  private readonly subscriptions: (() => void)[]

  constructor(
    private readonly engine: QEVEngine,
    private readonly box: MovingBox,
  ) {
    this.fades = new SlotFades(engine)
    this.plan = getDialogueMotionPlan(engine)
    this.subscriptions = [
      subscribeDialoguePortraitVisualUIOverride(engine, () => this.synchronizePlan()),
      this.presentation.subscribe(() => box.onPresentationChanged()),
    ]
  }

  /** Asks the style, not the kept plan: other listeners may hear of a change of style before this one does. */
  get isCustom(): boolean {
    return getDialogueMotionPlan(this.engine)?.enabled === true
  }

  get snapshot(): DialoguePresentationSnapshot | null {
    return this.isCustom ? this.presentation.getSnapshot() : null
  }

  get isExiting(): boolean {
    return this.snapshot?.phase === 'exiting'
  }

  get contentDelayMs(): number {
    return this.plan?.contentDelayMs ?? 0
  }

  setBoxElements(elements: readonly HTMLElement[]): void {
    this.fades.setBoxElements(elements)
    this.fades.cutTo(this.areLayersOpaque)
  }

  addSupplementalElement(element: HTMLElement): () => void {
    return this.fades.addElement(element, this.areLayersOpaque)
  }

  attach(element: DialogueMotionElement): () => void {
    this.bindings.set(element, this.bind(element))
    return () => {
      this.bindings.get(element)?.()
      this.bindings.delete(element)
    }
  }

  /** Resolves when the motion has ended; slot fades are waited for only when they close the box. */
  async play(request: Omit<PresentationRequest, 'plan'>): Promise<void> {
    const { intent, animated = true } = request
    if (this.plan?.enabled) await this.presentation.request({ ...request, plan: this.plan })
    else if (intent === 'show') this.fades.show(animated)
    else if (intent === 'hide') void this.fades.hide(animated)
    else await this.fades.hide(animated)
  }

  async playTarget(direction: MotionDirection, key: string, element?: HTMLElement): Promise<void> {
    const id = this.findTargetId(key)
    if (id === undefined) return
    if (direction === 'enter') await this.presentation.enterTarget(id, this.plan, true, element)
    else await this.presentation.exitTarget(id, this.plan, true, element)
  }

  finishCurrent(): void {
    this.presentation.finishCurrent()
  }

  /** True when the text had been waiting, so that the player's press is spent. */
  skipToContent(): boolean {
    if (!this.isCustom) return false
    const wasWaiting = !this.contentHasStarted
    this.finishCurrent()
    this.settleContentWait?.(true)
    return wasWaiting
  }

  /** False when the line's text must not start after all. */
  waitForContentStart(delayMs: number, isCurrent: () => boolean, signal?: AbortSignal): Promise<boolean> {
    this.abandonContentWait()
    this.contentHasStarted = false
    return new Promise((resolve) => {
      const stops: (() => void)[] = []
      const settle = (hasStarted: boolean) => {
        for (const stop of stops) stop()
        this.settleContentWait = null
        this.contentHasStarted = hasStarted && !signal?.aborted && isCurrent()
        resolve(this.contentHasStarted)
      }
      const isOnPage = [...this.bindings.keys()].some(({ element }) => element.isConnected)
      if (signal?.aborted || delayMs <= 0 || prefersReducedMotion() || !isOnPage) return settle(true)

      this.settleContentWait = settle
      stops.push(
        scheduleLongTimeout(() => settle(true), delayMs),
        watchReducedMotion((reduced) => reduced && settle(true)),
        onAbort(signal, () => {
          settle(false)
          this.presentation.cancelCurrent('run-aborted')
        }),
      )
    })
  }

  abandonContentWait(): void {
    this.settleContentWait?.(false)
  }

  synchronizePlan(): void {
    const plan = getDialogueMotionPlan(this.engine)
    if (plan?.revision === this.plan?.revision) return
    const wasEnabled = this.plan?.enabled === true
    const isEnabled = plan?.enabled === true

    this.finishCurrent()
    if (wasEnabled && !isEnabled) this.settleContentWait?.(true)
    this.plan = plan
    for (const unbind of this.bindings.values()) unbind?.()
    if (isEnabled !== wasEnabled) this.fades.cutTo(this.areLayersOpaque)
    for (const element of this.bindings.keys()) this.bindings.set(element, this.bind(element))

    // Also without a line: a box closed under the slot fades would otherwise still count as visible, and not enter.
    if (isEnabled) void this.play({ intent: this.restingIntent, animated: false })
    this.box.onPresentationChanged()
  }

  destroy(): void {
    this.abandonContentWait()
    for (const unsubscribe of this.subscriptions) unsubscribe()
    this.presentation.dispose()
    this.bindings.clear()
  }

  /** Under a plan it is the root that hides the box. */
  private get areLayersOpaque(): boolean {
    return this.isCustom || !this.box.isHidden()
  }

  private get restingIntent(): DialoguePresentationIntent {
    if (!this.box.hasLine()) return 'destroy'
    return this.box.isHidden() ? 'hide' : 'show'
  }

  private findTargetId(key: string): string | undefined {
    if (!this.plan?.enabled) return undefined
    if (key === DIALOGUE_MOTION_ROOT_ID) return key
    return this.plan.targets.find(({ id, role }) => id === key || role === key)?.id
  }

  private bind({ key, scale = this.plan?.nativeScale, ...target }: DialogueMotionElement): (() => void) | undefined {
    const id = this.findTargetId(key)
    if (id === undefined) return undefined
    if (FADED_LAYERS.has(key)) target.element.style.opacity = '1'
    return this.presentation.registerTarget({ ...target, id, scale })
  }
}
