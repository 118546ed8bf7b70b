import type { Size } from '@engine/base/coordinates'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { InputChannelType } from '@engine/types/input'
import { useEngine } from '@engine/ui/engine-context'
import { useCallback, useSyncExternalStore } from 'react'

export function useResolution(): Size {
  const engine = useEngine()
  const subscribe = useCallback((changed: () => void) => engine.on('resolution_changed', changed), [engine])
  return {
    width: useSyncExternalStore(subscribe, () => engine.getConfig().width),
    height: useSyncExternalStore(subscribe, () => engine.getConfig().height),
  }
}

export function useInputChannel(): InputChannelType {
  const input = useEngine().getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const subscribe = useCallback((changed: () => void) => input.onEventChannelChanged(changed), [input])
  return useSyncExternalStore(subscribe, () => input.getCurrentChannel())
}

/** The line outlasts the box's status, so that its exit can be seen. */
export function useHasDialogueLine(): boolean {
  const dialogue = useEngine().getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const subscribe = useCallback(
    (callback: () => void) => {
      const events = ['line', 'status', 'hidden', 'presentation'] as const
      for (const event of events) dialogue.on(event, { key: callback, callback })
      return () => {
        for (const event of events) dialogue.off(event, callback)
      }
    },
    [dialogue],
  )
  return useSyncExternalStore(subscribe, () => dialogue.controller.hasDialogueLine())
}
