/*
 * Handles the picking of an option, from the click to the closing of the screen. A pick passes the
 * guards, locks out further picks, and is reported at once or after a delay during which the
 * picked row is marked as confirmed. Closing waits until the report has settled; a failure of
 * either step lifts the lock and the mark.
 */
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useEffect, useRef, useState } from 'react'
import { isRuntimeChoiceInvocation } from '../../pointer-passthrough'
import { log } from '../../runtime/log'
import type { ChoiceListEntry } from './entries'

interface Options {
  services: VisualUIRuntimeServices
  confirmDelayMs: number
  playClickSound(): void
}

/** Reports one pick and closes the screen. After a failure the player can pick again. */
export function useChoiceSelection({ services, confirmDelayMs, playClickSound }: Options) {
  const [confirmedIndex, setConfirmedIndex] = useState(-1)
  // A ref, because a second click can arrive before the next render and must already see the lock.
  const isSubmitting = useRef(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Unmounting during the delay cancels the pending report.
  useEffect(() => () => clearTimeout(timer.current), [])

  function fail(message: string, error: unknown): void {
    isSubmitting.current = false
    setConfirmedIndex(-1)
    log.error(message, error)
  }

  function commit(report: () => unknown): void {
    try {
      // `Promise.resolve` accepts plain and asynchronous results alike; a synchronous throw skips
      // it and lands in the outer `catch`.
      Promise.resolve(report())
        .then(() => services.closeSelf())
        .catch((error) => fail('选项列表关闭失败', error))
    } catch (error) {
      fail('选项列表提交选择失败', error)
    }
  }

  function selectChoice({ enabled, originalIndex }: ChoiceListEntry, displayIndex: number): void {
    if (services.mode !== 'runtime' || !enabled || isSubmitting.current) return
    playClickSound()
    const { onSelect } = services.invocationProps
    if (typeof onSelect !== 'function') {
      if (isRuntimeChoiceInvocation(services)) log.warn('选项列表缺少 invocationProps.onSelect,已忽略选择')
      return
    }
    isSubmitting.current = true
    const report = () => onSelect(originalIndex)
    if (confirmDelayMs > 0) {
      setConfirmedIndex(displayIndex)
      timer.current = setTimeout(() => commit(report), confirmDelayMs)
    } else {
      commit(report)
    }
  }

  return { confirmedIndex, selectChoice, isSubmitting: () => isSubmitting.current }
}
