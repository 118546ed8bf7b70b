import { lazy, Suspense, useState } from 'react'
import type { Widget, WidgetProps } from './widget'

/** A widget that only some pages have, so its code is fetched with the first of them. */
export interface FetchedWidget extends Widget {
  /** Once this has ended, the widget draws at once. Where nobody called it, the widget shows when its code arrives. */
  fetchCode(): Promise<void>
}

export function fetchedWidget(importWidget: () => Promise<Widget>): FetchedWidget {
  let current: Widget = lazy(async () => ({ default: await importWidget() }))
  const widget: Widget = (props) => <FirstWidget {...props} current={current} />
  return Object.assign(widget, {
    async fetchCode() {
      current = await importWidget()
    },
  })
}

/** Another component would start afresh, so a mounted widget keeps the one that it began with. */
function FirstWidget({ current, ...props }: WidgetProps & { current: Widget }) {
  const [Shown] = useState(() => current)
  return (
    <Suspense>
      <Shown {...props} />
    </Suspense>
  )
}
