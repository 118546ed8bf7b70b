import type { UnknownRecord } from '@engine/base/records'
import { UIBase } from '../../ui-base'

/** A screen drawn from an invocation record. Extensions send those too, so every field is read tolerantly. */
export abstract class SlotScreen extends UIBase<Readonly<UnknownRecord>> {
  /** A second click may arrive before the closed screen has left the page. */
  finish(deliver?: () => void): void {
    if (!this.isActive()) return
    deliver?.()
    if (this.isActive()) this.close()
  }
}
