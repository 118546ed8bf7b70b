import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { useEffect, useMemo, useState } from 'react'
import { preloadVisualUIImages, retainVisualUIImages, visualUIImagesReady, visualUIImageUrl } from './images'
import type { AssetReadinessStatus } from './screen-readiness'
import { PATIENCE_IN_GAME_MS } from './timeout'

const log = createLogger('[dialogue]')

/** "late": the text should show without the images that are still loading, or lines would be read past unseen. */
type DialogueImageStatus = AssetReadinessStatus | 'late'

/** Whether the box can be drawn whole. Blank addresses do not count; a failure stands until the list changes. */
export function useDialogueImageReadiness(urls: readonly (string | null | undefined)[]): DialogueImageStatus {
  const key = JSON.stringify([...new Set(urls.map((url) => visualUIImageUrl(url ?? '')))].filter(Boolean).sort())
  const images = useMemo((): string[] => JSON.parse(key), [key])
  const [outcome, setOutcome] = useState<{ images: string[]; status: DialogueImageStatus }>()
  // Speakers with boxes of their own take turns, and none may begin the wait anew.
  const [askedAtMs] = useState(() => new Map<string, number>())

  useEffect(() => {
    if (images.length === 0) return
    let isCurrent = true
    const settle = (status: DialogueImageStatus) => isCurrent && setOutcome({ images, status })
    const release = retainVisualUIImages(images)
    const sinceMs = Math.max(...images.map((url) => getOrCreate(askedAtMs, url, () => performance.now())))
    const patience = setTimeout(() => settle('late'), sinceMs + PATIENCE_IN_GAME_MS - performance.now())
    // Also when they are ready by now: they may have arrived since the box was drawn.
    preloadVisualUIImages(images)
      .finally(() => clearTimeout(patience))
      .then(
        () => {
          for (const url of images) askedAtMs.delete(url)
          settle('ready')
        },
        (error: unknown) => {
          if (isCurrent) log.warn('background image loading failed', error)
          settle('error')
        },
      )
    return () => {
      isCurrent = false
      clearTimeout(patience)
      release()
    }
  }, [images, askedAtMs])

  if (visualUIImagesReady(images)) return 'ready'
  return outcome?.images === images && outcome.status !== 'ready' ? outcome.status : 'loading'
}
