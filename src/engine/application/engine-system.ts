import type { QEVEngine, SubSystem } from '@engine/types/engine'

/** The base of every sub-system. Constructors run while the engine is still being put together: keep them to fields. */
export abstract class QEVEngineSystem implements SubSystem {
  constructor(readonly application: QEVEngine) {}

  initialize(): void | Promise<void> {}

  destroy(): void {}
}
