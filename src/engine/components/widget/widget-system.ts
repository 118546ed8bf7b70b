import { QEVEngineSystem } from '@engine/application/engine-system'
import { castDraft, ReactiveStore } from '@engine/base/reactive-store'
import { uuid } from '@engine/base/uuid'
import type { WidgetState, WidgetSystemApi } from '@engine/types/ui'
import type { CSSProperties, ReactNode } from 'react'

/**
 * Collects free HTML widgets for the widget layer.
 *
 * @public For hosts. What the elements of screens draw is in `ui/visual-ui/widgets`.
 */
export class QEVWidgetSystem extends QEVEngineSystem implements WidgetSystemApi {
  readonly store = new ReactiveStore<WidgetState>({ html_widgets: [] })

  /** A widget with the id of an earlier one takes its place. */
  addWidget(id: string | undefined, node: ReactNode, position: string, style?: CSSProperties): void {
    const widget = { id: id ?? uuid(), node, position, style }
    const others = this.store.state.html_widgets.filter((entry) => entry.widget.id !== widget.id)
    this.store.update((draft) => {
      draft.html_widgets = castDraft([...others, { widget }])
    })
  }
}
