import type { QEVEngine } from '@engine/types/engine'
import { createContext, use } from 'react'

export const EngineContext = createContext<QEVEngine | null>(null)

/** The engine whose game view holds the component. */
export function useEngine(): QEVEngine {
  const engine = use(EngineContext)
  if (!engine) throw new Error('useEngine 只能在游戏视图内使用')
  return engine
}
