/*
 * Draws a select as a trigger with a list of rows, and keeps the focus on the trigger while keys
 * or the pointer move a highlight. The `list` state holds whether the list was opened, which row
 * is highlighted and whether the pointer put the highlight there. From it follow the list's
 * placement, its scrolling, its closing from outside and the lifting of its frame. A choice leaves
 * through `onPick`, and the selected row comes back as `selectedIndex`.
 */
import { clamp } from '@engine/base/numbers'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { type KeyboardEvent, type RefObject, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { useEscapeHandler } from '../../../use-escape-handler'
import { usePageLook } from '../../contexts'
import { ControlText, Picture } from '../controls'
import { SOUND_TARGET } from '../sound-targets'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import { readSelect } from './read-select'
import { useListPlacement } from './use-list-placement'
import './select.css'

const POPUP_OPEN_ATTRIBUTE = 'data-visual-ui-popup-open'

interface Props extends ControlProps {
  options: readonly { value: string; label: string }[]
  /**
   * An index outside `options` shows the empty label in the trigger.
   */
  selectedIndex: number
  canOpen: boolean
  onPick(index: number): void
}

export function VisualUISelectView({ el, services, options, selectedIndex, canOpen, onPick }: Props) {
  const look = readSelect(el, usePageLook(), services.resolveAssetUrl)
  const translate = useVisualUIInterfaceTranslator(services)
  const listId = useId()
  const rootRef = useRef<HTMLDivElement>(null)
  const listRef = useRef<HTMLDivElement>(null)
  /** Absent while the list is closed. `active` is the highlighted row; the list never scrolls under the pointer. */
  const [list, setList] = useState<{ active?: number; byPointer?: boolean }>()
  const isInteractive = services.mode === 'runtime' && canOpen && options.length > 0
  // Derived, so the list disappears at once when the select stops being interactive, even though
  // `list` is still set.
  const isOpen = isInteractive && list !== undefined
  const active = list?.active
  usePopup(rootRef, isOpen, () => setList(undefined))
  const placement = useListPlacement(listRef, { isOpen, gap: look.menu.marginTop, rowHeight: look.option.height })
  // Waits for a placement, because the scroll is worked out from the list's height. A list opened
  // by a click has no highlight yet, so the selected row is brought into view.
  useRowInView(listRef, placement && !list?.byPointer ? (active ?? selectedIndex) : undefined)
  // Must stay below the hooks: React needs the same hooks in each render, also when the options
  // run out.
  if (options.length === 0) return <div className="vui-fill vui-no-entries">{translate('没有选项')}</div>

  function pick(index: number): void {
    onPick(index)
    setList(undefined)
  }

  // On a closed list, Enter, Space and the vertical arrows open it with the selected row
  // highlighted and change nothing else. On an open one, the arrows, Home and End move the
  // highlight, and Enter or Space picks it.
  function onKeyDown(event: KeyboardEvent): void {
    const picks = event.key === 'Enter' || event.key === ' '
    if (picks && event.repeat) {
      // A key held down would open and close the list over and over.
      event.preventDefault()
      return
    }
    // The highlight is absent after opening by click or once the pointer has left its row, so the
    // keys then start from the selected row.
    const from = active ?? selectedIndex
    const moved = rowAfterKey(event.key, from, options.length)
    if (isOpen && picks) pick(from)
    else if (isOpen && moved !== undefined) setList({ active: moved })
    else if (picks || event.key === 'ArrowDown' || event.key === 'ArrowUp') setList({ active: selectedIndex })
    else return
    // Reached by handled keys alone. It stops Space and the arrows from scrolling the page, while
    // Tab, or Home on a closed list, keeps its usual effect.
    event.preventDefault()
  }

  // `aria-activedescendant` on the trigger names a row by this id, since the focus itself never
  // moves to the rows. The `useId` prefix keeps several selects apart.
  const rowId = (index: number) => `${listId}-option-${index}`
  const { option } = look
  const rowFill = (index: number) => {
    // Tested first, so a row that is both highlighted and selected shows the highlight.
    if (index === active) return option.hoverFill
    return index === selectedIndex ? option.selectedFill : undefined
  }
  return (
    <div ref={rootRef} className="vui-fill vui-select" {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}>
      <div
        className="vui-fill vui-select-trigger"
        data-visual-ui-select-frame="true"
        data-visual-ui-select-trigger="true"
        {...SOUND_TARGET}
        role="combobox"
        aria-label={el.name}
        aria-controls={listId}
        aria-expanded={isOpen}
        aria-activedescendant={isOpen && active !== undefined ? rowId(active) : undefined}
        tabIndex={isInteractive ? 0 : -1}
        {...(isInteractive && { onClick: () => setList(isOpen ? undefined : {}), onKeyDown })}
        style={{ ...look.frame.box, color: look.color, cursor: isInteractive ? 'pointer' : undefined }}
      >
        <Picture src={look.frame.imageUrl} />
        <Picture src={look.leadingUrl} className="vui-picture vui-select-leading" data-visual-ui-select-leading="" />
        {look.dividerColor && (
          <span
            className="vui-select-divider"
            data-visual-ui-select-divider=""
            style={{ background: look.dividerColor }}
          />
        )}
        <ControlText
          part="select-value"
          paint={look.paint}
          style={{ ...look.typography, flex: 1, marginLeft: look.leadingUrl || look.dividerColor ? '17%' : 0 }}
        >
          {translate(options[selectedIndex]?.label ?? '(空)')}
        </ControlText>
        <span className="vui-select-arrow" />
      </div>
      {isOpen && (
        <div
          ref={listRef}
          id={listId}
          className="vui-select-menu"
          data-visual-ui-select-menu="true"
          role="listbox"
          tabIndex={-1}
          style={{ ...look.menu, ...placement }}
          // The trigger keeps the focus, and with it the keys.
          onMouseDown={(event) => event.preventDefault()}
        >
          {options.map(({ value, label }, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the trigger takes the keys for its rows.
            <div
              key={value}
              id={rowId(index)}
              className="vui-select-option"
              data-visual-ui-select-option="true"
              {...SOUND_TARGET}
              role="option"
              tabIndex={-1}
              aria-selected={index === selectedIndex}
              style={{ height: option.height, background: rowFill(index) }}
              // Not on entering: a row that the keys scroll under a resting pointer is entered too.
              onPointerMove={() => index !== active && setList((open) => open && { active: index, byPointer: true })}
              onPointerLeave={() => setList((open) => (open?.byPointer ? { byPointer: true } : open))}
              onClick={() => pick(index)}
            >
              <ControlText part="select-option" paint={option.paint} style={option.typography}>
                {translate(label)}
              </ControlText>
            </div>
          ))}
        </div>
      )}
    </div>
  )
}

/**
 * Wraps at both ends: with 3 rows, down from 2 gives 3 % 3 = 0, and up from 0 gives (0 + 3 - 1) %
 * 3 = 2. Adding `count` keeps the remainder from going negative. Other keys give undefined, which
 * the caller takes as "not a move".
 */
function rowAfterKey(key: string, from: number, count: number): number | undefined {
  if (key === 'ArrowDown') return (from + 1) % count
  if (key === 'ArrowUp') return (from + count - 1) % count
  if (key === 'Home') return 0
  return key === 'End' ? count - 1 : undefined
}

/** Scrolls the list alone: `scrollIntoView` would move the page too. */
function useRowInView(listRef: RefObject<HTMLElement | null>, index: number | undefined): void {
  useLayoutEffect(() => {
    const list = listRef.current
    // Relies on the rows being the list's direct children, in the order of the options.
    const row = index === undefined ? undefined : list?.children[index]
    if (!list || !(row instanceof HTMLElement)) return
    // Moves no further than needed: the lower bound shows the row's bottom edge, the upper one its
    // top. In a list 100 high, a row 36 high at offset 180 allows 116 to 180, so a list at 0 goes
    // to 116 and one at 150 stays. `offsetTop` counts from the nearest positioned ancestor, so the
    // list has to be positioned.
    list.scrollTop = clamp(list.scrollTop, row.offsetTop + row.offsetHeight - list.clientHeight, row.offsetTop)
  }, [listRef, index])
}

/** While the list is open it lies above the page's other elements, and Escape or a press elsewhere closes it. */
function usePopup(rootRef: RefObject<HTMLElement | null>, isOpen: boolean, close: () => void): void {
  useEscapeHandler(() => {
    close()
    return true
  }, isOpen)

  // `close` is a new function in each render. As an effect event it stays current without being a
  // dependency, which would take the listener and the lift down and set them up again each time.
  const onOutsidePress = useEffectEvent(close)
  useLayoutEffect(() => {
    const root = rootRef.current
    if (!isOpen || !root) return
    const onPress = (event: Event) => {
      // A press on the trigger is inside `root` and must not close the list here, or the click
      // that follows would open it again.
      if (!event.composedPath().includes(root)) onOutsidePress()
    }
    // Captured at the document, so a handler further down that stops the event cannot hide the
    // press.
    document.addEventListener('pointerdown', onPress, true)
    const frame = root.closest('[data-visual-ui-id]')
    const release = frame && elevatePopupFrame(frame)
    // Runs on closing and on unmounting alike, so each lift is given back.
    return () => {
      document.removeEventListener('pointerdown', onPress, true)
      release?.()
    }
  }, [isOpen, rootRef])
}

/** A group's frame can hold several open lists. */
const liftCounts = new WeakMap<Element, number>()

/** The style sheet lifts a marked frame, so the frame's own stacking value stays as it is. Returns the release. */
function elevatePopupFrame(frame: Element): () => void {
  // With two lists open in one frame the count is 2. Closing one leaves 1 and the mark stays;
  // closing the other reaches 0 and removes it.
  function count(change: number): void {
    const lifts = (liftCounts.get(frame) ?? 0) + change
    liftCounts.set(frame, lifts)
    if (lifts > 0) frame.setAttribute(POPUP_OPEN_ATTRIBUTE, 'true')
    else frame.removeAttribute(POPUP_OPEN_ATTRIBUTE)
  }
  count(1)
  // Call it once per lift: a second call would take away the hold of another open list.
  return () => count(-1)
}
