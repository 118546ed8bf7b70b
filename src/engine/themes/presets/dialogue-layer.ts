/*
 * Puts one layer of the default dialogue box into a theme's written look. `dialogueLayerIn` picks
 * the fields to replace by the layer's type and spreads them over a copy, so the element passed in
 * stays unchanged. Text and name share one path for their glyphs, and a type without a case comes
 * back as the same object.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import type { DialogueLook, GlyphLook } from '../data/dialogue-looks'

/**
 * Text and name layers get no surface of their own, so the frame layer shows behind them.
 */
const CLEAR_SURFACE = { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, radius: 0 }

/** As stored boxes have it, rounding error included. */
const CURSOR_RECT = { x: 1546.3999999999999, y: 965.6, w: 28, h: 28 }

/**
 * Spread last over the cursor's props, so these keys win. The spread is shallow: `auto` is
 * replaced as a whole and keeps nothing of the earlier one.
 */
const WAIT_CURSOR = {
  placement: 'anchored',
  fixedDefaultRect: CURSOR_RECT,
  textEndOffsetX: 0,
  textEndOffsetY: 0,
  textEndSize: 28,
  auto: {
    visible: true,
    source: 'legacy',
    text: 'Auto',
    imageAsset: '',
    shape: 'diamond',
    color: '#ffffff',
    accentColor: 'lightseagreen',
    size: 30,
    fontWeight: 700,
    letterSpacing: 0,
    glowBlur: 10,
    animation: 'none',
    durationMs: 2500,
  },
}

/** A layer of the default dialogue box in the given look. */
export function dialogueLayerIn(element: VisualUIElement, look: DialogueLook): VisualUIElement {
  const { type, style, props } = element
  const { fontFamily, text, name, gradient, radius, decoration } = look
  // Later spreads win: the look's glyphs over the clear surface, and that over the layer's style.
  // Style keys that none of them names stay.
  const glyphs = (glyph: GlyphLook) => ({ ...style, ...CLEAR_SURFACE, fontFamily, ...glyphStyle(glyph) })
  switch (type) {
    case 'dialogue-frame': {
      const linearGradient = { enabled: true, ...gradient }
      // Keys that the look leaves out come from `EMPTY_DECORATION`, not from the decoration that
      // the layer had.
      const frameDecoration = { ...EMPTY_DECORATION, ...decoration }
      return { ...element, style: { ...style, radius }, props: { ...props, linearGradient, frameDecoration } }
    }
    case 'dialogue-text': {
      const { lineHeight, shadows: textShadows } = text
      return { ...element, style: glyphs(text), props: { ...props, lineHeight, textShadows } }
    }
    case 'dialogue-name':
      return {
        ...element,
        style: glyphs(name),
        props: { ...props, textShadows: name.shadows, hideBackgroundWhenEmpty: true },
      }
    case 'dialogue-wait-cursor':
      return { ...element, rect: CURSOR_RECT, props: { ...props, ...WAIT_CURSOR } }
    default:
      return element
  }
}

/**
 * Spacing is a share of the font size, so it grows with the glyphs: 5 percent at size 40 gives 2.
 */
function glyphStyle({ fontSize, fontWeight, color, spacingPercent }: GlyphLook) {
  return { fontSize, fontWeight, color, letterSpacing: (spacingPercent * fontSize) / 100 }
}
