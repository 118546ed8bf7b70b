import { deepEqual } from '@engine/base/records'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type RefObject, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { collectVisualUIAssets } from './declared-assets'
import { isLoadableFont } from './fonts'
import { type VisualUIAssetNeeds, visualUIAssetsReady } from './needs'
import { type AssetReadinessStatus, type ReadinessVerdict, ScreenReadiness } from './screen-readiness'

interface VisualUIAssetReadiness {
  ready: boolean
  status: AssetReadinessStatus
  retry(): void
  /** Use it as the React key of the document's elements: an image element that has failed never loads again. */
  retries: number
}

type AssetServices = Pick<VisualUIRuntimeServices, 'resolveAssetUrl'>

/**
 * Whether the screen under `rootRef` can be drawn whole. The root must be mounted with the caller. Once ready, the
 * screen stays so until `readinessKey` changes or, without one, until the document declares other assets.
 */
export function useVisualUIAssetReadiness(
  document: Pick<VisualUIDocument, 'elements'>,
  services: AssetServices,
  rootRef: RefObject<HTMLElement | null>,
  enabled = true,
  readinessKey?: unknown,
  isPartOfGame = false,
): VisualUIAssetReadiness {
  const declared = useDeclaredNeeds(document, services)
  const key = readinessKey ?? declared
  const [retries, setRetries] = useState(0)
  const [verdict, setVerdict] = useState<ReadinessVerdict>()
  const screen = useRef<ScreenReadiness>(null)

  useLayoutEffect(() => {
    const watched = rootRef.current && new ScreenReadiness(rootRef.current, setVerdict)
    screen.current = watched
    return () => watched?.destroy()
  }, [rootRef])
  useLayoutEffect(
    () => screen.current?.update({ declared, key, enabled, retries, isPartOfGame }),
    [declared, key, enabled, retries, isPartOfGame],
  )
  useLayoutEffect(() => verdict && screen.current?.confirm(verdict), [verdict])
  const retry = useCallback(() => setRetries((count) => count + 1), [])

  // A new document is judged only after its commit. Until then its elements must not take the last verdict for theirs.
  const applies = verdict && (verdict.key === key || visualUIAssetsReady(declared))
  const status = applies && (enabled || verdict.status === 'error') ? verdict.status : 'loading'
  return { ready: status === 'ready', status, retry, retries }
}

/** The same record for as long as the needs are equal. */
function useDeclaredNeeds({ elements }: Pick<VisualUIDocument, 'elements'>, services: AssetServices) {
  const collected = useMemo((): VisualUIAssetNeeds => {
    const { images, fonts } = collectVisualUIAssets({ elements }, (reference) => services.resolveAssetUrl(reference))
    return { images, fonts: fonts.filter(isLoadableFont) }
  }, [elements, services])
  const [kept, keep] = useState(collected)
  if (deepEqual(kept, collected)) return kept
  keep(collected)
  return collected
}
