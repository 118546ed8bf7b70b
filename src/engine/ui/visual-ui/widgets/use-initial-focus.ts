import { type FocusReason, focusEngineElement } from '@engine/application/input/focus'
import { use, useLayoutEffect, useRef } from 'react'
import { VisualUIAssetsReadyContext } from '../contexts'

interface Options {
  enabled: boolean
  reason?: FocusReason
  /** The focus is taken again when this changes. */
  revision?: unknown
}

/** Returns the ref for the control that takes the keyboard once the page shows. A page that still loads is inert. */
export function useInitialFocus<Target extends HTMLElement>({ enabled, reason, revision }: Options) {
  const ref = useRef<Target>(null)
  const isReady = use(VisualUIAssetsReadyContext)
  // biome-ignore lint/correctness/useExhaustiveDependencies: `revision` stands for the control behind the ref.
  useLayoutEffect(() => {
    // With the draw: later, it would take the focus back from a player who has moved it meanwhile.
    if (enabled && isReady) focusEngineElement(ref.current, ref.current, reason)
  }, [enabled, isReady, reason, revision])
  return ref
}
