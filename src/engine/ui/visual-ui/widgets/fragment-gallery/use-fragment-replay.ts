import { createLogger } from '@engine/base/log'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { readText } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useRef, useState } from 'react'

const log = createLogger('[visual-ui]')

export interface FragmentReplay {
  /** The `entryId` of the fragment that is about to play, or "". */
  replayingId: string
  /** Why the last request failed, or "". */
  error: string
  replay(entry: GalleryEntry): Promise<void>
}

/** Replays one fragment at a time. A replay that begins closes the screen; one that fails leaves it open. */
export function useFragmentReplay(services: VisualUIRuntimeServices): FragmentReplay {
  const [state, setState] = useState({ replayingId: '', error: '' })
  // Not the state, which a second click in the same turn would still see as it was.
  const isBusy = useRef(false)

  async function replay({ entryId, fragmentId, chapterId }: GalleryEntry): Promise<void> {
    const id = readText(fragmentId)
    if (!id || services.mode !== 'runtime' || isBusy.current) return
    isBusy.current = true
    setState({ replayingId: readText(entryId), error: '' })
    let error = ''
    try {
      await services.replayFragment(id, readText(chapterId) || undefined)
    } catch (failure) {
      log.error('片段鉴赏重放失败', failure)
      const message = failure instanceof Error ? failure.message.trim() : ''
      error = message || '片段暂时无法播放，请稍后重试'
    }
    isBusy.current = false
    setState({ replayingId: '', error })
  }
  return { ...state, replay }
}
