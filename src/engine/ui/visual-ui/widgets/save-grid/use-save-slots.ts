import { clamp } from '@engine/base/numbers'
import { useStore } from '@engine/base/reactive-store'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type DOMAttributes, type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import { pad2 } from './formats'
import { SlotOperations } from './operations'
import type { SaveGrid } from './read-save-grid'
import { SlotDrag } from './slot-drag'
import { type SaveSlot, SLOT_ID_ATTRIBUTE, visibleSlots } from './slots'

type SlotBoxProps = Pick<DOMAttributes<HTMLElement>, 'onPointerDown' | 'onPointerEnter' | 'onClickCapture'> & {
  [name: `data-${string}`]: string | number | undefined
}

export interface DeleteControl {
  label: string
  disabled: boolean
  onClick(): void
  onPointerDownCapture(event: { stopPropagation(): void }): void
}

interface SlotManagement {
  /** For the box around a slot: its marks, and the handlers that pick it up. */
  slotProps(slot: number, occupied: boolean): SlotBoxProps
  deleteControl(slot: number): DeleteControl
}

/** The slots of a grid and all that can be done with them, for whichever layout draws them. */
export interface SaveSlots {
  slots: readonly SaveSlot[]
  page: number
  interactive: boolean
  /** An operation is running. */
  working: boolean
  /** An operation is running, or a slot is held. */
  busy: boolean
  /** The slot that the player holds. */
  heldSlot?: number
  /** Translated. Empty unless the last operation failed. */
  errorText: string
  management?: SlotManagement
  onPage(page: number): void
  onActivate(slot: number): void
}

/** `rootRef` is a positioned box around the slots. */
export function useSaveSlots(
  grid: SaveGrid,
  services: VisualUIRuntimeServices,
  rootRef: RefObject<HTMLElement | null>,
): SaveSlots {
  const translate = useVisualUIInterfaceTranslator(services)
  const operations = useMemo(() => new SlotOperations(services), [services])
  const drag = useMemo(() => new SlotDrag(operations), [operations])
  const { busy: working, failed } = useStore(operations.store, (state) => state)
  const held = useStore(drag.store, (state) => state.held)
  const busy = working || held !== undefined

  const [wantedPage, setWantedPage] = useState(0)
  const page = Math.min(wantedPage, grid.totalPages - 1)
  const saves = services.useArchiveSlots()
  const slots = useMemo(() => visibleSlots(saves, grid, page), [saves, grid, page])

  const interactive = services.mode === 'runtime'
  const manages = interactive && grid.allowManagement && Boolean(services.deleteSlot && services.moveSlot)
  useEffect(() => (manages && rootRef.current ? drag.attach(rootRef.current) : undefined), [manages, drag, rootRef])
  useEffect(() => () => operations.endExchange(), [operations])
  useFocusAfterBusy(rootRef, busy)

  const management: SlotManagement = {
    slotProps: (slot, occupied) => ({
      [SLOT_ID_ATTRIBUTE]: slot,
      'data-visual-ui-save-moving-source': held?.source === slot ? 'true' : undefined,
      'data-visual-ui-save-moving-target': held?.target === slot && held.source !== slot ? 'true' : undefined,
      onPointerDown: occupied ? (event) => drag.begin(slot, event) : undefined,
      onPointerEnter: () => drag.aimAt(slot),
      onClickCapture: drag.swallowClickAfterDrag,
    }),
    deleteControl: (slot) => ({
      label: translate('删除存档 #{id}', { id: pad2(slot) }),
      disabled: working,
      onClick: () => void operations.delete(slot, translate),
      onPointerDownCapture: (event) => event.stopPropagation(),
    }),
  }

  return {
    slots,
    page,
    interactive,
    working,
    busy,
    heldSlot: held?.source,
    errorText: failed ? translate('存档操作失败，请重试') : '',
    management: manages ? management : undefined,
    onPage(next) {
      if (!operations.busy) setWantedPage(clamp(next, 0, grid.totalPages - 1))
    },
    onActivate(id) {
      const slot = slots.find((shown) => shown.id === id)
      if (!interactive || !slot) return
      if (grid.mode === 'save') void operations.save(id, grid.confirmOverwrite)
      else if (slot.occupied) void operations.load(id)
    },
  }
}

/** A button loses the keyboard while it is disabled. Without this, Escape and Tab would reach nothing after a save. */
function useFocusAfterBusy(rootRef: RefObject<HTMLElement | null>, busy: boolean): void {
  const focused = useRef<HTMLElement>(undefined)
  useLayoutEffect(() => {
    const root = rootRef.current
    const active = document.activeElement
    if (busy) {
      focused.current = active instanceof HTMLElement && root?.contains(active) ? active : undefined
      return
    }
    const before = focused.current
    focused.current = undefined
    // A closing confirmation leaves the keyboard on the page's first button. Only another screen may keep it.
    const isOnThisPage = active?.contains(root) || root?.closest('[data-visual-ui-root]')?.contains(active)
    if (!before || !isOnThisPage) return
    before.focus({ preventScroll: true })
    if (document.activeElement !== before) root?.focus({ preventScroll: true })
  }, [rootRef, busy])
}
