/*
 * Keeps the runtime changes of a mounted document apart from the document itself. Patches, state
 * actions and subscriptions change the maps here and call the bound `invalidate`, after which a
 * render can read the result through `apply`, `getStateValue` and `hasClickHandler`. Closing is
 * one-way: `beginClosing` stops changes and clicks but keeps what is shown, while `dispose` also
 * empties the maps.
 */
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { readText } from '@engine/content/read'
import type {
  VisualUIAction,
  VisualUIDocument,
  VisualUIElement,
  VisualUIProps,
  VisualUIStateDefinition,
  VisualUIStateValue,
  VisualUIStyle,
} from '@engine/types/visual-ui'
import { isVisualUILocalStateAction, nextVisualUIActionValue } from '../document/value-actions'

const log = createLogger('[visual-ui]')

/**
 * A field that is left out means no change, not a reset.
 */
export interface VisualUIElementPatch {
  props?: VisualUIProps
  style?: VisualUIStyle
  hidden?: boolean
}

/**
 * Holds what a mounted document may change without being edited: patches, its own state and click subscriptions. Once
 * closing has begun it ignores every change.
 */
export class VisualUIRuntimeController {
  private readonly patches = new Map<string, VisualUIElementPatch>()
  private readonly stateValues: Map<string, VisualUIStateValue>
  /**
   * A set can stay here empty after its last handler has gone, so a reference id being present
   * does not prove that anyone listens.
   */
  private readonly clickSubs = new Map<string, Set<() => void>>()
  private closing = false
  private invalidate?: () => void
  /** The last result of `apply`, until a patch changes. */
  private applied?: { source: VisualUIDocument; patched: VisualUIDocument }

  constructor(states: readonly VisualUIStateDefinition[] = []) {
    this.stateValues = new Map(states.map(({ id, initialValue }) => [id, initialValue]))
  }

  bindInvalidate(invalidate: (() => void) | undefined): void {
    this.invalidate = invalidate
  }

  patchElement(refId: string, patch: VisualUIElementPatch): void {
    if (this.closing) return
    const stored = this.patches.get(refId) ?? {}
    // `overlay` leaves `hidden` out, so it is merged here. With `??` a false replaces an earlier
    // true, and a patch without `hidden` keeps the earlier value.
    this.patches.set(refId, { ...overlay(stored, patch), hidden: patch.hidden ?? stored.hidden })
    // Must be dropped, because `apply` compares only the document and would return the result
    // without this patch.
    this.applied = undefined
    this.invalidate?.()
  }

  onClick(refId: string, handler: () => void): () => void {
    if (this.closing) return () => {}
    const handlers = getOrCreate(this.clickSubs, refId, () => new Set())
    handlers.add(handler)
    this.invalidate?.()
    // On a page that lets pointers through, an element that nobody listens to must stop taking them.
    return () => {
      // `delete` returns false the second time, so unsubscribing twice asks for one render at
      // most.
      if (handlers.delete(handler) && handlers.size === 0) this.invalidate?.()
    }
  }

  hasClickHandler(refId: string | undefined): boolean {
    return Boolean(this.clickHandlers(refId)?.size)
  }

  /** Runs what the click does, then tells who was subscribed before: it may close the page, which ends subscriptions. */
  emitClick(refId: string | undefined, act?: () => void): void {
    // Copied before `act`, because a disposal during it empties the subscriptions, and a closing
    // makes `clickHandlers` return undefined.
    const handlers = [...(this.clickHandlers(refId) ?? [])]
    act?.()
    for (const handler of handlers) {
      try {
        handler()
      } catch (error) {
        log.error(`refId "${refId}" 的 click 回调抛错`, error)
      }
    }
  }

  getStateValue(id: string): VisualUIStateValue | undefined {
    return this.stateValues.get(id)
  }

  runStateAction(action: VisualUIAction): void {
    if (this.closing || !isVisualUILocalStateAction(action)) return
    const target = readText(action.target)
    const current = this.stateValues.get(target)
    // Undefined means that no such state was defined: actions change states but never create them.
    if (current === undefined) {
      log.warn(`界面状态 "${target}" 不存在，动作已忽略`)
      return
    }
    const next = nextVisualUIActionValue(action, current)
    // An unchanged value asks for no render, such as setting false on a state that is false.
    if (next === undefined || Object.is(next, current)) return
    this.stateValues.set(target, next)
    this.invalidate?.()
  }

  /** Returns the document with all patches laid over it. */
  apply(document: VisualUIDocument): VisualUIDocument {
    if (this.patches.size === 0) return document
    // Repeated calls with the same document return the same object until a patch arrives, so
    // renders in between see no change.
    if (this.applied?.source !== document) {
      this.applied = { source: document, patched: { ...document, elements: this.patchedList(document.elements) } }
    }
    return this.applied.patched
  }

  beginClosing(): void {
    if (this.closing) return
    this.closing = true
    // One last render lets the page see that it is closing. A repeated call has returned above.
    this.invalidate?.()
  }

  isClosing(): boolean {
    return this.closing
  }

  dispose(): void {
    this.closing = true
    this.invalidate = undefined
    this.applied = undefined
    this.patches.clear()
    this.stateValues.clear()
    this.clickSubs.clear()
  }

  /**
   * The one gate for clicks: once closing has begun, both `hasClickHandler` and `emitClick` find
   * nobody.
   */
  private clickHandlers(refId: string | undefined): ReadonlySet<() => void> | undefined {
    return this.closing || !refId ? undefined : this.clickSubs.get(refId)
  }

  /** Whatever no patch reaches keeps its identity, and so does not render again. */
  private patchedList(elements: VisualUIElement[]): VisualUIElement[] {
    const patched = elements.map((element) => this.patchedElement(element))
    // One changed element is enough for a new list, and so for a new parent all the way up; its
    // unchanged siblings stay the same objects.
    return patched.every((element, index) => element === elements[index]) ? elements : patched
  }

  private patchedElement(source: VisualUIElement): VisualUIElement {
    // Children come first, so an element can carry both its own patch and patched descendants.
    const children = source.children && this.patchedList(source.children)
    const element = children === source.children ? source : { ...source, children }
    const patch = element.refId ? this.patches.get(element.refId) : undefined
    if (!patch) return element
    // The patch decides if it says anything about `hidden`, otherwise the element does. A false
    // becomes undefined, as if the field were not set.
    return { ...element, ...overlay(element, patch), hidden: (patch.hidden ?? element.hidden) || undefined }
  }
}

/**
 * Merges one level deep: `{ text: 'a', keep: 1 }` under `{ text: 'b' }` gives `{ text: 'b', keep:
 * 1 }`, while a nested object is replaced whole. Neither input is changed.
 */
function overlay(below: VisualUIElementPatch, above: VisualUIElementPatch): VisualUIElementPatch {
  return {
    props: above.props ? { ...below.props, ...above.props } : below.props,
    style: above.style ? { ...below.style, ...above.style } : below.style,
  }
}
