import { fetchedComponent } from '@engine/ui/components/fetched-component'
import { VisualUIPage } from './page'
import type { VisualUIRendererProps } from './renderer-props'

/** A game never fetches it. */
const EditorPage = fetchedComponent(async () => (await import('./editor/editor-page')).EditorPage)

/** Draws a screen document, scaled to fill its container. */
export function VisualUIRenderer(props: VisualUIRendererProps) {
  return props.services.mode === 'runtime' ? <VisualUIPage {...props} /> : <EditorPage {...props} />
}
