import { scheduleLongTimeout } from '@engine/base/timeouts'
import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useEffect, useMemo, useRef, useState } from 'react'

const MAX_PRESS_DELAY_MS = 2000

/** What a member of a press selection group does with the pointer. */
export interface PressInput {
  select(member: VisualUIElement): void
  /** Selects the member, shows its feedback and runs `activate` after its delay. A newer press cancels both. */
  press(member: VisualUIElement, activate: () => void): void
}

/** "" for an element that belongs to no group. */
export function pressSelectionGroup(el: VisualUIElement): string {
  return readTrimmed(el.props?.pressSelectionGroup)
}

/** Top-level elements can form groups, such as the entries of a title menu, in which one member is selected. */
export function usePressSelection(elements: readonly VisualUIElement[], isClosing: () => boolean) {
  const [chosen, setChosen] = useState<ReadonlyMap<string, string>>(new Map())
  const [pressedId, setPressedId] = useState<string>()
  const cancelTimers = useRef<() => void>(undefined)
  useEffect(() => () => cancelTimers.current?.(), [])

  const input = useMemo((): PressInput => {
    function select(member: VisualUIElement): void {
      if (isClosing()) return
      const group = pressSelectionGroup(member)
      setChosen((now) => (now.get(group) === member.id ? now : new Map(now).set(group, member.id)))
    }
    function press(member: VisualUIElement, activate: () => void): void {
      if (isClosing()) return
      cancelTimers.current?.()
      select(member)
      setPressedId(member.id)
      const delayOf = (prop: string) => readStrictNumber(member.props?.[prop], 0, 0, MAX_PRESS_DELAY_MS)
      const activationMs = delayOf('activationDelayMs')
      const cancelFeedback = scheduleLongTimeout(() => setPressedId(undefined), delayOf('pressFeedbackMs'))
      const activateLater = () => {
        // The player may have left the page during the delay, and it may still be playing its exit.
        if (!isClosing()) activate()
      }
      const cancelActivation = activationMs > 0 ? scheduleLongTimeout(activateLater, activationMs) : undefined
      cancelTimers.current = () => {
        cancelFeedback()
        cancelActivation?.()
      }
      if (!cancelActivation) activate()
    }
    return { select, press }
  }, [isClosing])

  function isSelected(el: VisualUIElement): boolean {
    const group = pressSelectionGroup(el)
    if (!group) return false
    const isPreset = (member: VisualUIElement) =>
      member.props?.pressSelected === true && pressSelectionGroup(member) === group
    return el.id === (chosen.get(group) ?? elements.find(isPreset)?.id)
  }
  return { input, isSelected, pressedId }
}
