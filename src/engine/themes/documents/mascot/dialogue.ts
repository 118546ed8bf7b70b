// A dark frosted panel with a rose name badge on its upper edge.
import type { VisualUIAnchor } from '@engine/types/visual-ui'
import { DEFAULT_DIALOGUE_PREVIEW_TEXT } from '@engine/ui/visual-ui/document/dialogue-layers'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { MASCOT_FONT, PALETTE, PANEL_SHADOW, ROSE } from './look'

/**
 * Paints over the frame's transparent fill, and stays translucent so that the frame's backdrop
 * blur shows through. Both shadows must share one box-shadow declaration, because a second one
 * would replace the first.
 */
const PANEL_CSS = [
  'background: linear-gradient(180deg, rgba(26,20,32,0.72), rgba(14,11,18,0.88));',
  `box-shadow: inset 0 1px 0 rgba(255,255,255,0.08), ${PANEL_SHADOW};`,
].join(' ')

/**
 * The gradient stands in for the transparent fill of the name box. Its 16px corner repeats the
 * radius in that style, so change both together. The box spans 759 to 823 and the panel starts at
 * 793, so 34 px of the badge rise above the edge.
 */
const BADGE_CSS = [
  `background: linear-gradient(135deg, ${PALETTE.accent}, ${ROSE});`,
  'box-shadow: 0 12px 30px rgba(225,29,72,0.35);',
  'border-radius: 16px;',
].join(' ')

/**
 * Starts a part from cleared style and props but, unlike ownPart of the choice dialog, sets no
 * animation, refId or textShadows. Callers that want no shadows have to pass the empty list
 * themselves.
 */
function layer(id: string, row: RectRow, { style, props }: Pick<ElementEdit, 'style' | 'props'>): ElementEdit {
  const anchor: VisualUIAnchor = 'tl'
  // A row reads x, y, width, height: the frame's 86 + 1748 = 1834 leaves 86 px at the right as
  // well. The text box is 154 high and a line takes 31 * 1.8 = 55.8, so two full lines fit and a
  // third does not. The backdrop passes no props and gets an empty object.
  return { clear: ['style', 'props'], name: id, rect: rectOf(row), anchor, style, props: props ?? {} }
}

/** For the dialogue page and for the box of the preset. */
export const dialogue: ThemePageDesign = {
  change: {
    'dialogue-backdrop': layer('dialogue-backdrop', [0, 0, 1920, 1080], {
      style: { fill: '#000000', opacity: 0, textShadows: [] },
    }),
    'dialogue-frame': layer('dialogue-frame', [86, 793, 1748, 248], {
      style: {
        fill: 'transparent',
        borderColor: PALETTE.border,
        borderWidth: 1,
        radius: 25,
        opacity: 100,
        backdropBlur: 30,
        textShadows: [],
        customCss: PANEL_CSS,
      },
      props: { runtimeOverride: true },
    }),
    'dialogue-text': layer('dialogue-text', [148, 846, 1624, 154], {
      style: {
        fontFamily: MASCOT_FONT,
        fontSize: 31,
        fontWeight: 400,
        color: PALETTE.text,
        letterSpacing: 0.62,
        opacity: 100,
        textAlign: 'left',
      },
      props: {
        lineHeight: 1.8,
        textShadows: [{ offsetX: 0, offsetY: 1, blur: 2, color: 'rgba(0,0,0,0.35)' }],
        previewText: DEFAULT_DIALOGUE_PREVIEW_TEXT,
      },
    }),
    'dialogue-name': layer('dialogue-name', [136, 759, 256, 64], {
      style: {
        fontFamily: MASCOT_FONT,
        fontSize: 27,
        fontWeight: 650,
        color: '#ffffff',
        fill: 'transparent',
        radius: 16,
        textAlign: 'center',
        letterSpacing: 1,
        opacity: 100,
        textShadows: [],
        customCss: BADGE_CSS,
      },
      props: { previewName: '小满', lineHeight: 1.5, textShadows: [] },
    }),
    'dialogue-wait-cursor': layer('dialogue-wait-cursor', [1764, 990, 24, 20], {
      style: { color: PALETTE.accentStrong, opacity: 100, textShadows: [] },
      props: {
        source: 'builtin',
        shape: 'chevron',
        accentColor: PALETTE.accentStrong,
        animation: 'none',
        durationMs: 1000,
      },
    }),
  },
}
