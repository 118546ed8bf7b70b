import type { QEVEngine } from '@engine/types/engine'
import { useCallback, useSyncExternalStore } from 'react'
import { SupplementalDocument, useSupplementalController } from '../../supplemental/supplemental-document'
import {
  getParagraphSupplementalVisualUIProjection,
  getParagraphSupplementalVisualUIServices,
  subscribeParagraphSupplementalVisualUI,
} from '../visual-ui-overrides'

/**
 * What the paragraph style draws over the page. It comes and goes with the page, but the next one shows it as the player
 * has left it, so this belongs in a component that outlasts the page.
 */
export function useParagraphSupplemental(application: QEVEngine) {
  const subscribe = useCallback(
    (changed: () => void) => subscribeParagraphSupplementalVisualUI(application, changed),
    [application],
  )
  const projection = useSyncExternalStore(subscribe, () => getParagraphSupplementalVisualUIProjection(application))
  const services = useSyncExternalStore(subscribe, () => getParagraphSupplementalVisualUIServices(application))
  const controller = useSupplementalController(projection, projection)
  if (!projection || !services) return null
  return (
    <SupplementalDocument
      projection={projection}
      services={services}
      controller={controller}
      data-paragraph-visual-ui-supplemental=""
    />
  )
}
