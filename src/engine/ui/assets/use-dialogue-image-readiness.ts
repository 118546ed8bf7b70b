import { createLogger } from '@engine/base/log'
import { withinTime } from '@engine/base/signals'
import { useEffect, useMemo, useState } from 'react'
import { preloadVisualUIImages, retainVisualUIImages, visualUIImagesReady, visualUIImageUrl } from './images'
import type { AssetReadinessStatus } from './screen-readiness'

const log = createLogger('[dialogue]')

/** The text shows without its frame from then on: the player would read on past lines that cannot be seen. */
const PATIENCE_MS = 2000

/** Whether the box can be drawn whole. Blank addresses do not count; a failure stands until the list changes. */
export function useDialogueImageReadiness(urls: readonly (string | null | undefined)[]): AssetReadinessStatus {
  const key = JSON.stringify([...new Set(urls.map((url) => visualUIImageUrl(url ?? '')))].filter(Boolean).sort())
  const images = useMemo((): string[] => JSON.parse(key), [key])
  const [outcome, setOutcome] = useState<{ images: string[]; failed: boolean }>()

  useEffect(() => {
    if (images.length === 0) return
    let isCurrent = true
    const release = retainVisualUIImages(images)
    // Also when they are ready by now: they may have arrived since the box was drawn.
    const loading = preloadVisualUIImages(images).then(() => true)
    withinTime(loading, PATIENCE_MS).then(
      (isLoaded) => isCurrent && setOutcome({ images, failed: !isLoaded }),
      (error: unknown) => {
        if (!isCurrent) return
        log.warn('background image loading failed', error)
        setOutcome({ images, failed: true })
      },
    )
    return () => {
      isCurrent = false
      release()
    }
  }, [images])

  if (visualUIImagesReady(images)) return 'ready'
  return outcome?.images === images && outcome.failed ? 'error' : 'loading'
}
