import type { QEVEngine } from '@engine/types/engine'
import { needsVisualUITextPairedReveal } from '@engine/ui/text/paint/layer-styles'
import type { TextPaintStyle } from '@engine/ui/text/paint/paint-properties'
import { visualUIParagraphTextAppearanceStyle } from '@engine/ui/text/paint/paragraph-appearance'
import { resolveVisualUIParagraphReadPresentation } from '@engine/ui/visual-ui/styles/paragraph-read-presentation'
import {
  overrideVisualUIParagraphReadBehavior,
  type ParagraphRowState,
} from '@engine/ui/visual-ui/styles/paragraph-row'
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import { useAssetUrlResolver } from '../../dialogue-box/view/use-box-state'
import { getParagraphPlaybackOverride } from '../playback'
import {
  getParagraphVisualUIProjection,
  hasParagraphVisualUIOverride,
  subscribeParagraphVisualUIProjection,
} from '../visual-ui-overrides'

const BUILT_IN_READ_PRESENTATION = resolveVisualUIParagraphReadPresentation({})

type RowPaints = Record<ParagraphRowState, TextPaintStyle>

export type PageLook = ReturnType<typeof usePageLook>

/** How the page looks: as the paragraph style draws it or, without a projection, in the built-in way. */
export function usePageLook(engine: QEVEngine) {
  const subscribe = useCallback(
    (changed: () => void) => subscribeParagraphVisualUIProjection(engine, changed),
    [engine],
  )
  const projection = useSyncExternalStore(subscribe, () => getParagraphVisualUIProjection(engine))
  const hasOverride = useSyncExternalStore(subscribe, () => hasParagraphVisualUIOverride(engine))
  const playback = getParagraphPlaybackOverride(engine)
  const resolveAssetUrl = useAssetUrlResolver(engine)
  const appearance = projection?.appearance

  const readPresentation = useMemo(
    () => overrideVisualUIParagraphReadBehavior(appearance?.readPresentation ?? BUILT_IN_READ_PRESENTATION, playback),
    [appearance, playback],
  )
  const paints = useMemo((): RowPaints | undefined => {
    const { textAppearance } = appearance ?? {}
    if (!textAppearance) return undefined
    const paint = (color: string, applyReadOverride = false) =>
      visualUIParagraphTextAppearanceStyle(textAppearance, { color, applyReadOverride, resolveAssetUrl })
    const { currentColor, inactiveColor, style, behavior } = readPresentation
    const pending = paint(inactiveColor)
    const current = paint(currentColor)
    const read = behavior.mode === 'keep' ? current : paint(style.color, behavior.mode === 'dim')
    return { pending, current, read, hidden: pending }
  }, [appearance, readPresentation, resolveAssetUrl])
  const isPaired = paints !== undefined && Object.values(paints).some(needsVisualUITextPairedReveal)

  return { projection, hasOverride, readPresentation, paints, isPaired, resolveAssetUrl }
}
