import type { QEVEngine } from '@engine/types/engine'
import { useCallback, useSyncExternalStore } from 'react'
import { SupplementalDocument } from '../../supplemental/supplemental-document'
import {
  getParagraphSupplementalVisualUIProjection,
  getParagraphSupplementalVisualUIServices,
  subscribeParagraphSupplementalVisualUI,
} from '../visual-ui-overrides'

/** What the paragraph style draws over the page. It belongs to the page, and so comes and goes with it. */
export function UIParagraphVisualUISupplemental({ application }: { application: QEVEngine }) {
  const subscribe = useCallback(
    (changed: () => void) => subscribeParagraphSupplementalVisualUI(application, changed),
    [application],
  )
  const projection = useSyncExternalStore(subscribe, () => getParagraphSupplementalVisualUIProjection(application))
  const services = useSyncExternalStore(subscribe, () => getParagraphSupplementalVisualUIServices(application))
  if (!projection || !services) return null
  return (
    <SupplementalDocument
      projection={projection}
      services={services}
      identity={projection}
      data-paragraph-visual-ui-supplemental=""
    />
  )
}
