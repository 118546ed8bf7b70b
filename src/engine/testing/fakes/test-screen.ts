import type { UIRenderResult } from '@engine/types/ui'
import { UIBase } from '@engine/ui/ui-base'
import type { ReactNode } from 'react'

/** A UI object that draws the given component and closes on Escape. */
export class TestScreen extends UIBase<() => ReactNode> {
  onInit?(): void
  onShow?(): void
  onClose?(): void

  constructor(id: string, component: () => ReactNode = () => null) {
    super(component, id)
  }

  render(): UIRenderResult {
    return { component: this.data, props: {} }
  }

  override requestEscapeClose(): boolean {
    this.close()
    return true
  }
}
