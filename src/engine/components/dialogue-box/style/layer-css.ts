import { cssObjectToString } from '@engine/base/css-text'
import { createLogger } from '@engine/base/log'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { SlotBackgroundV1 } from '@engine/types/slot-styles'
import { scopeAuthoredCss } from '@engine/ui/text/authored-css'
import { cssUrl } from '@engine/ui/text/paint/css-values'
import { backgroundRepeat } from '@engine/ui/text/paint/fill'
import { resolveDialogueLayerRect, singleUnitToCss } from '@engine/ui/text/paint/layer-geometry'
import type { CSSProperties } from 'react'
import { splitPair } from '../../slots/styles/pairs'

const log = createLogger()

const HIDDEN: CSSProperties = { display: 'none' }

/** Places an element on the UI layer by two coordinate strings, and hides it when they cannot be read. */
export function parseContainerSizeAndPositionToCSS(size: string, position: string, engine: QEVEngine): CSSProperties {
  const sizePair = splitPair(size)
  const positionPair = splitPair(position)
  const rect =
    sizePair &&
    positionPair &&
    resolveDialogueLayerRect({ size: sizePair, position: positionPair }, engine.getUIViewport())
  if (!rect) {
    log.warn('[dialogue-box] Invalid box_size or box_position', size, position)
    return HIDDEN
  }
  const { width, height, x, y } = rect
  return { position: 'absolute', width: `${width}px`, height: `${height}px`, left: `${x}px`, top: `${y}px` }
}

/**
 * The text of a style element that draws a frame's or a name card's background. Each authored text gets a rule of its
 * own, so that a broken one is left out without taking the others, or the layer's place, with it.
 */
export function parseBackgroundSlotDataToCSS(
  selector: string,
  kind: 'css' | 'image',
  { box_size, box_position, css, image }: SlotBackgroundV1,
  engine: QEVEngine,
  ...extraCss: (string | undefined)[]
): string {
  const rules = (...texts: (string | undefined)[]) =>
    texts
      .map((text) => scopeAuthoredCss(selector, text))
      .filter(Boolean)
      .join('\n')
  if (!box_size || !box_position) {
    log.warn('Background box_size and box_position should be provided')
    return rules(cssObjectToString(HIDDEN))
  }
  const place = parseContainerSizeAndPositionToCSS(box_size, box_position, engine)
  if (place === HIDDEN) return rules(cssObjectToString(HIDDEN))

  const status = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).getDialogueStatus()
  const opacity = `opacity: ${status === ContentUIStatus.Destroyed ? 0 : 1};`
  const look = kind === 'css' ? [opacity, css] : [css, imageCss(image, engine), opacity]
  return rules(cssObjectToString(place), ...look, ...extraCss)
}

function imageCss(image: SlotBackgroundV1['image'], engine: QEVEngine): string {
  const { uri = '', size, position, repeat } = image ?? {}
  return cssObjectToString({
    backgroundImage: cssUrl(engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(uri)),
    backgroundSize: pairUnitStringsToBackgroundCss(size, '100% 100%'),
    backgroundPosition: pairUnitStringsToBackgroundCss(position, '50% 50%'),
    backgroundRepeat: backgroundRepeat(repeat),
  })
}

/** "cover" and "contain" are valid only as a single word. */
function pairUnitStringsToBackgroundCss(value: string | undefined, fallback: string): string {
  const pair = splitPair(value)
  if (!pair) return fallback
  return pair.find((unit) => unit === 'cover' || unit === 'contain') ?? pair.map(singleUnitToCss).join(' ')
}
