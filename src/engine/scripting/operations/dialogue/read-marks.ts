import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

export function wasReadBefore(engine: QEVEngine, contentId: string): boolean {
  return engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem).isContentReadBefore(contentId)
}

/** Marking again what an earlier session has read would move it into this session, and so make it unskippable. */
export function markRead(engine: QEVEngine, contentId: string): void {
  if (wasReadBefore(engine, contentId)) return
  engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem).setContentRead(contentId)
}

export function skipsUnreadText(engine: QEVEngine): boolean {
  return engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).getOption('skipMode') === 'all'
}
