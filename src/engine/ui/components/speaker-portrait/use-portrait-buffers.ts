import { dialogueSpeakerPortraitRenderKey } from '@engine/content/portrait/speaker-portrait'
import type { DialogueSpeakerPortrait, SpeakerPortraitSurface } from '@engine/types/dialogue'
import { useEffect, useState } from 'react'
import { dialoguePortraitCrossfadeMs, OTHERS_FACE_MS } from './face-change'

/** Two frames, so that the old picture does not go before the new one covers it. */
const OUTGOING_GRACE_MS = 32

interface SpeakerPortraitLayer {
  /** Counts the requests: a picture that is asked for again later is a new layer. */
  renderKey: number
  portrait: DialogueSpeakerPortrait
  url: string
  preparedSurface: SpeakerPortraitSurface | null
}

export type PortraitBuffer = 'outgoing' | 'current' | 'pending'

interface Buffers {
  /** What the newest request asks for: a surface, or the render key of a plain image. */
  wanted: SpeakerPortraitSurface | string
  newestKey: number
  dismissedKey: number | null
  current: SpeakerPortraitLayer | null
  outgoing: SpeakerPortraitLayer | null
  fadeMs: number
}

const NOTHING_SHOWN = { newestKey: 0, dismissedKey: null, current: null, outgoing: null, fadeMs: 0 }

/** A new picture loads unseen and replaces the one on show only when it is ready, and still the newest. */
export function usePortraitBuffers(
  portrait: DialogueSpeakerPortrait,
  url: string,
  surface: SpeakerPortraitSurface | null,
) {
  const [failedSurfaces] = useState(() => new WeakSet<SpeakerPortraitSurface>())
  const imageKey = dialogueSpeakerPortraitRenderKey(portrait, url)
  const preparedSurface = surface?.key === imageKey && !failedSurfaces.has(surface) ? surface : null
  const wanted = preparedSurface ?? imageKey

  const [state, setState] = useState<Buffers>({ ...NOTHING_SHOWN, wanted })
  if (state.wanted !== wanted) setState({ ...state, wanted, newestKey: state.newestKey + 1 })
  const { newestKey, dismissedKey, current, outgoing, fadeMs } = state

  useEffect(() => {
    if (!outgoing) return
    const drop = (now: Buffers) => (now.outgoing === outgoing ? { ...now, outgoing: null, fadeMs: 0 } : now)
    const timer = setTimeout(() => setState(drop), fadeMs + OUTGOING_GRACE_MS)
    return () => clearTimeout(timer)
  }, [outgoing, fadeMs])

  const hasFailed = dismissedKey === newestKey
  const isOthersFace =
    current !== null && current.renderKey !== newestKey && current.portrait.characterId !== portrait.characterId
  useEffect(() => {
    if (!isOthersFace) return
    const drop = (now: Buffers) => (now.current === current ? { ...now, current: null, outgoing: null } : now)
    const timer = setTimeout(() => setState(drop), hasFailed ? 0 : OTHERS_FACE_MS)
    return () => clearTimeout(timer)
  }, [isOthersFace, hasFailed, current])

  const newest: SpeakerPortraitLayer = { renderKey: newestKey, portrait, url, preparedSurface }
  const isPending = current?.renderKey !== newestKey && !hasFailed
  const backToFront: [PortraitBuffer, SpeakerPortraitLayer | null][] = [
    ['outgoing', outgoing],
    ['current', current],
    ['pending', isPending ? newest : null],
  ]

  return {
    layers: backToFront.flatMap(([buffer, layer]) => (layer ? [{ buffer, layer }] : [])),
    fadeMs,
    promote(layer: SpeakerPortraitLayer): void {
      const length = dialoguePortraitCrossfadeMs(layer.portrait)
      setState((now) => promoteWithCrossfade(now, layer, length))
    },
    /** After a surface has failed, the next drawing asks for the plain image. */
    dismiss({ renderKey, preparedSurface: failed }: SpeakerPortraitLayer): void {
      if (failed) failedSurfaces.add(failed)
      setState((now) => (renderKey === now.newestKey ? { ...now, dismissedKey: renderKey } : now))
    },
  }
}

function promoteWithCrossfade(now: Buffers, layer: SpeakerPortraitLayer, fadeMs: number): Buffers {
  if (layer.renderKey !== now.newestKey || layer.renderKey === now.current?.renderKey) return now
  const outgoing = fadeMs > 0 ? now.current : null
  return { ...now, current: layer, outgoing, fadeMs: outgoing ? fadeMs : 0 }
}
