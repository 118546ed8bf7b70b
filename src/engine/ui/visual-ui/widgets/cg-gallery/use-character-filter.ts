import { readTrimmed } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useEffect, useState } from 'react'

/** All CG galleries share the choice, and it lasts until the game is closed. */
export const CG_CHARACTER_FILTER_VARIABLE = 'qev.internal.default-shell.cgCharacterFilter'

/** The key of the chosen character tab, and its setter. */
export function useCharacterFilter(services: VisualUIRuntimeServices): [string, (key: string) => void] {
  const read = () => readTrimmed(services.getVariable(CG_CHARACTER_FILTER_VARIABLE))
  const [character, setCharacter] = useState(read)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `read` depends on the services alone.
  useEffect(() => {
    setCharacter(read())
    return services.subscribeVariables((name) => {
      if (name === CG_CHARACTER_FILTER_VARIABLE) setCharacter(read())
    })
  }, [services])

  function choose(key: string): void {
    setCharacter(key)
    if (services.mode === 'runtime') services.setVariable(CG_CHARACTER_FILTER_VARIABLE, key)
  }
  return [character, choose]
}
