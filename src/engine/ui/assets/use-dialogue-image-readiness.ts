import { createLogger } from '@engine/base/log'
import { useEffect, useMemo, useState } from 'react'
import { preloadVisualUIImages, retainVisualUIImages, visualUIImagesReady, visualUIImageUrl } from './images'
import type { AssetReadinessStatus } from './screen-readiness'

const log = createLogger('[dialogue]')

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
    preloadVisualUIImages(images).then(
      () => isCurrent && setOutcome({ images, failed: false }),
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
