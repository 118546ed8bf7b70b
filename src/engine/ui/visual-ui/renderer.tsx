import type { VisualUIRendererProps } from '@engine/types/visual-ui-runtime'
import type { ReactNode } from 'react'

/** Holds the place of the renderer of screen documents: it draws nothing. */
export function VisualUIRenderer(_props: VisualUIRendererProps): ReactNode {
  return null
}
