import { useStore } from '@engine/base/reactive-store'
import {
  dialogueLayerRectStyle,
  dialogueLayerTransformStyle,
  dialogueTextLayerTransformOrigin,
} from '@engine/ui/text/paint/layer-geometry'
import { needsVisualUITextPairedReveal } from '@engine/ui/text/paint/layer-styles'
import { VisualUITextPaintLayer } from '@engine/ui/text/paint/text-paint-layer'
import { USER_CONTENT } from '@engine/ui/text/user-content'
import { type CSSProperties, type ReactNode, useCallback, useEffect, useLayoutEffect } from 'react'
import { handleHyperlinkClick, releaseHyperlinkFocus } from './hyperlinks'
import type { BoxElements } from './use-box-elements'
import { type BoxPartProps, layerRect, useTextPaint } from './use-box-state'

const FALLBACK_COLOR = 'rgb(231, 231, 231)'
const TEXT_CONTENT = { className: 'dialogue-text-content', ...USER_CONTENT }
const FULL_WIDTH: CSSProperties = { display: 'block', width: '100%' }

interface Props extends BoxPartProps {
  elements: BoxElements
  /** Stands after the last glyph. */
  children?: ReactNode
}

/** The place of the words. They never pass through React: the controller's typewriter writes them. */
export function TextLayer({ controller, style, elements, children }: Props) {
  const pos = useStore(controller.store, (state) => state.pos)
  const size = useStore(controller.store, (state) => state.size)
  const hidden = useStore(controller.store, (state) => state.hidden)
  const paint = useTextPaint(controller.application, style.appearance.text, FALLBACK_COLOR)
  const ownRect = layerRect({ controller, style }, 'text')
  const rect = ownRect ?? { ...pos, ...size }
  const origin = ownRect ? 'center' : dialogueTextLayerTransformOrigin(size, style.layout.text_padding)
  const effectRef = useCallback((element: HTMLElement | null) => controller.setTextEffectElement(element), [controller])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new style may replace the element; it and a new width move the glyphs that the paint is aligned to
  useLayoutEffect(() => {
    if (elements.textContent.current) controller.setTextContentElement(elements.textContent.current)
  }, [controller, elements, style, rect.width])

  useEffect(() => {
    const release = () => releaseHyperlinkFocus(controller, elements.text.current)
    const removers = [controller.listen('line', release), controller.listen('hidden', release)]
    return () => {
      for (const remove of removers) remove()
    }
  }, [controller, elements])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only hears the clicks of the buttons inside
    <div
      ref={elements.text}
      className="text"
      inert={hidden}
      style={{
        ...dialogueLayerRectStyle(rect),
        ...dialogueLayerTransformStyle(style.layout.layer_transforms?.text, origin),
      }}
      onClick={(event) => handleHyperlinkClick(controller, event)}
    >
      <span ref={elements.textMotion} className="dialogue-text-motion-layer">
        <VisualUITextPaintLayer
          commandContentHost
          paintStyle={paint}
          style={needsVisualUITextPairedReveal(paint) ? FULL_WIDTH : undefined}
          contentRef={elements.textContent}
          effectRef={effectRef}
          contentProps={TEXT_CONTENT}
          afterContent={children}
        />
      </span>
    </div>
  )
}
