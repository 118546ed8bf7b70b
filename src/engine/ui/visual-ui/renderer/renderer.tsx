import type { VisualUIRendererProps } from '@engine/types/visual-ui-runtime'
import { VisualUIPage } from './page'

/** Draws a screen document, scaled to fill its container. */
export function VisualUIRenderer(props: VisualUIRendererProps) {
  return <VisualUIPage {...props} />
}
