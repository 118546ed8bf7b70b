import { lazy, Suspense } from 'react'
import { VisualUIPage } from './page'
import type { VisualUIRendererProps } from './renderer-props'

/** A game never fetches it. */
const EditorPage = lazy(async () => ({ default: (await import('./editor/editor-page')).EditorPage }))

/** Draws a screen document, scaled to fill its container. */
export function VisualUIRenderer(props: VisualUIRendererProps) {
  if (props.services.mode === 'runtime') return <VisualUIPage {...props} />
  return (
    <Suspense>
      <EditorPage {...props} />
    </Suspense>
  )
}
