import { ReactiveStore } from '@engine/base/reactive-store'
import type { MouseEvent as ReactMouseEvent, PointerEvent as ReactPointerEvent } from 'react'
import type { SlotOperations } from './operations'
import { SLOT_ID_ATTRIBUTE } from './slots'

export const ARCHIVE_MOVE_LONG_PRESS_MS = 450
/** In screen pixels. A press that travels further before it has picked the slot up is a scroll or a click. */
const ARCHIVE_MOVE_CANCEL_DISTANCE = 10

const PRIMARY_BUTTON = 0

interface Press {
  pointerId: number
  startX: number
  startY: number
  cell: HTMLElement
  timer: ReturnType<typeof setTimeout>
  listeners: AbortController
}

/** Picks a save slot up after a long press, follows the pointer, and moves the save where it is dropped. */
export class SlotDrag {
  readonly store = new ReactiveStore<{ held?: { source: number; target: number } }>({})
  private root?: HTMLElement
  private press?: Press
  private swallowsClick = false

  constructor(private readonly operations: SlotOperations) {}

  /** `root` holds the slots' boxes. Returns the remover. */
  attach(root: HTMLElement): () => void {
    // `touch-action` is read only when the finger lands, so a held slot has to refuse the scroll move by move.
    const preventScroll = (event: TouchEvent) => {
      if (this.store.state.held && event.cancelable) event.preventDefault()
    }
    // The click of a tap may come later than the turn in which clicks are swallowed.
    const preventTap = (event: TouchEvent) => {
      if (this.swallowsClick && event.cancelable) event.preventDefault()
    }
    this.root = root
    root.addEventListener('touchmove', preventScroll, { passive: false })
    root.addEventListener('touchend', preventTap, { passive: false })
    return () => {
      root.removeEventListener('touchmove', preventScroll)
      root.removeEventListener('touchend', preventTap)
      this.root = undefined
      this.release()
    }
  }

  /** For a pointer that goes down on an occupied slot. */
  begin(slot: number, event: ReactPointerEvent<HTMLElement>): void {
    if (event.button !== PRIMARY_BUTTON || this.operations.busy || this.store.state.held) return
    this.release()
    const press: Press = {
      pointerId: event.pointerId,
      startX: event.clientX,
      startY: event.clientY,
      cell: event.currentTarget,
      timer: setTimeout(() => this.pickUp(slot, press), ARCHIVE_MOVE_LONG_PRESS_MS),
      listeners: new AbortController(),
    }
    this.press = press

    // On the window, because a mouse can leave the slot in one step, before it is captured.
    const options = { capture: true, signal: press.listeners.signal }
    const ofThisPointer = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) handle(event)
    }
    window.addEventListener('pointermove', ofThisPointer(this.follow), options)
    window.addEventListener('pointerup', ofThisPointer(this.drop), options)
    window.addEventListener('pointercancel', ofThisPointer(this.release), options)
  }

  aimAt(slot: number): void {
    this.store.update(({ held }) => {
      if (held) held.target = slot
    })
  }

  /** The release of a held slot must not activate it. */
  readonly swallowClickAfterDrag = (event: ReactMouseEvent): void => {
    if (!this.swallowsClick) return
    event.preventDefault()
    event.stopPropagation()
  }

  private pickUp(slot: number, { cell, pointerId }: Press): void {
    if (this.operations.busy) return
    try {
      cell.setPointerCapture(pointerId)
    } catch {
      // The pointer is gone, or the slot has left the page. The press stays an ordinary click.
      return
    }
    this.store.update((state) => (state.held = { source: slot, target: slot }))
  }

  private readonly follow = ({ clientX, clientY }: PointerEvent): void => {
    if (!this.press) return
    if (this.store.state.held) {
      const cell = document.elementFromPoint(clientX, clientY)?.closest(`[${SLOT_ID_ATTRIBUTE}]`)
      if (cell && this.root?.contains(cell)) this.aimAt(Number(cell.getAttribute(SLOT_ID_ATTRIBUTE)))
      return
    }
    const distance = Math.hypot(clientX - this.press.startX, clientY - this.press.startY)
    if (distance > ARCHIVE_MOVE_CANCEL_DISTANCE) this.release()
  }

  private readonly drop = (event: PointerEvent): void => {
    const { held } = this.store.state
    this.release()
    if (!held) return
    event.preventDefault()
    if (this.root && held.target !== held.source) void this.operations.move(held.source, held.target, this.root)
  }

  private readonly release = (): void => {
    if (!this.press) return
    const { cell, pointerId, timer, listeners } = this.press
    this.press = undefined
    clearTimeout(timer)
    listeners.abort()
    if (!this.store.state.held) return

    if (cell.hasPointerCapture(pointerId)) cell.releasePointerCapture(pointerId)
    this.store.update((state) => (state.held = undefined))
    this.swallowsClick = true
    setTimeout(() => (this.swallowsClick = false))
  }
}
