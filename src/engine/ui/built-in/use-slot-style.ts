import { QEVEngineSubSystem } from '@engine/types/engine'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import { useEffect, useState } from 'react'
import { useEngine } from '../engine-context'

/**
 * Asks the slots once, at mount, and returns undefined until they answer. A failure is thrown to the container, which
 * closes: an invisible modal would hold the game forever. `request` must keep its identity.
 */
export function useSlotStyle<Style>(request: (slots: CustomSlotSystemApi) => Promise<Style>): Style | undefined {
  const engine = useEngine()
  const [answer, setAnswer] = useState<{ style: Style } | { error: unknown }>()
  useEffect(() => {
    const ask = async () => request(engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem))
    ask().then(
      (style) => setAnswer({ style }),
      (error) => setAnswer({ error }),
    )
  }, [engine, request])
  if (answer && 'error' in answer) throw answer.error
  return answer?.style
}
