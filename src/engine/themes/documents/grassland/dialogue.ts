// An open band that darkens towards the lower edge, with the speaker's name between two gold lines above it.
import type { VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { EMPTY_BACKGROUND } from '../../data/galgame-dialogue'
import type { ThemePageDesign } from '../theme-design'
import { BODY_FONT, FINE_TEXT_CSS, HEADING_FONT, PALETTE, PLAIN_STYLE, shadowBelow, UNTOUCHABLE_CSS } from './look'
import { drawnBackground, nameWing } from './ornaments'

/** Layers without text. */
const LAYER_STYLE: VisualUIStyle = {
  fill: 'transparent',
  borderColor: 'transparent',
  borderWidth: 0,
  radius: 0,
  fontFamily: BODY_FONT,
  fontWeight: 400,
  backdropBlur: 0,
  rotation: 0,
}

/**
 * For layers that must show nothing of their own, so that the band of the frame is the one dark
 * surface behind the text.
 */
const CLEAR_LAYER_CSS = 'background: transparent; box-shadow: none;'
/**
 * On the frame, which is 350 high from y 730, the darkness reaches .5 at y 842 (32%) and .8 at y
 * 975 (70%). The text starts at y 866, so it lies wholly on the darker part, while the upper edge
 * has no visible border.
 */
const BAND_CSS =
  'background: linear-gradient(180deg, rgba(18,24,38,0) 0%, rgba(18,24,38,.5) 32%, rgba(18,24,38,.8) 70%, rgba(18,24,38,.88) 100%); box-shadow: none;'

/**
 * The empty background comes first, so that the three settings below win over its own. The frame
 * and the name both use this.
 */
const FRAME_BACKGROUND = {
  ...EMPTY_BACKGROUND,
  backgroundImageFit: 'stretch',
  backgroundImagePosition: 'center',
  backgroundImageRepeat: 'no-repeat',
}

/** Shown while the line has a speaker. */
function wing(side: 'left' | 'right', name: string, row: RectRow, selectorId: string): VisualUIElement {
  // The condition tests the speaker's name for being truthy, so a line with an empty name shows no
  // gold lines. The side picks both the id and the drawing, which keeps the two wings distinct
  // within a page.
  return {
    id: `grassland-name-wing-${side}`,
    type: 'rect',
    rect: rectOf(row),
    anchor: 'tl',
    name,
    style: { ...PLAIN_STYLE, customCss: `${drawnBackground(nameWing(side))} ${UNTOUCHABLE_CSS}` },
    selectorId,
    visibleIf: {
      logic: 'all',
      conditions: [{ source: 'game', target: '当前说话人', valueType: 'string', operator: 'truthy' }],
    },
  }
}

/**
 * Given to the text both in `style` and in `props`, so a change here reaches both places.
 */
const TEXT_SHADOWS = [shadowBelow(1, 2, 'rgba(8,12,24,.6)'), shadowBelow(2, 10, 'rgba(8,12,24,.45)')]
/**
 * Also goes into both `style` and `props`, of the name.
 */
const NAME_SHADOWS = [shadowBelow(2, 10, 'rgba(0,0,0,.45)')]

/**
 * What differs between the two pages that share these layers. Their wings have the same element
 * ids but different selector ids, so the caller has to pass those in.
 */
interface Variant {
  wingSelectorIds: Readonly<Record<'left' | 'right', string>>
  /**
   * Spread first into `auto`, so the diamond, colour and sizes set there win over members of the
   * same name. Without it, `auto` holds only those.
   */
  autoCursor?: VisualUIProps
}

/**
 * Builds the edits for one page. Everything is centred on x 960: the wings end at 840 and begin
 * again at 1080, which leaves 240 for the name between them, and their middle at y 819 is also
 * that of the name's box. `editPage` merges `props` one level deep, so the `auto` object given
 * here replaces the element's whole `auto`, and whatever should remain in it must be stated again.
 */
function dialogueLayers({ wingSelectorIds, autoCursor }: Variant): ThemePageDesign {
  return {
    place: [
      {
        before: 'dialogue-text',
        elements: [
          wing('left', '角色名装饰_左', [690, 812, 150, 14], wingSelectorIds.left),
          wing('right', '角色名装饰_右', [1080, 812, 150, 14], wingSelectorIds.right),
        ],
      },
    ],
    change: {
      'dialogue-backdrop': {
        clear: ['props'],
        style: { ...LAYER_STYLE, opacity: 0, customCss: `${CLEAR_LAYER_CSS} ${UNTOUCHABLE_CSS}` },
      },
      'dialogue-frame': {
        rect: { x: 0, y: 730, w: 1920, h: 350 },
        style: { ...LAYER_STYLE, opacity: 100, customCss: BAND_CSS },
        props: FRAME_BACKGROUND,
      },
      'dialogue-text': {
        rect: { x: 310, y: 866, w: 1300, h: 150 },
        style: {
          ...PLAIN_STYLE,
          fontSize: 30,
          fontWeight: 500,
          color: '#fffaf0',
          letterSpacing: 1.5,
          textAlign: 'center',
          textShadows: TEXT_SHADOWS,
          customCss: `${CLEAR_LAYER_CSS} ${FINE_TEXT_CSS}`,
        },
        props: {
          lineHeight: 1.8,
          textShadows: TEXT_SHADOWS,
          textStroke: { width: 0 },
          previewText: '「风向变了——你闻到了吗？是从云海那边吹来的，\n带着雨和远方的味道。」',
        },
      },
      'dialogue-name': {
        rect: { x: 164, y: 790, w: 1592, h: 58 },
        style: {
          ...PLAIN_STYLE,
          fontFamily: HEADING_FONT,
          fontSize: 42,
          color: '#f6dfa8',
          letterSpacing: 10,
          textAlign: 'center',
          textShadows: NAME_SHADOWS,
          customCss: `${CLEAR_LAYER_CSS} ${FINE_TEXT_CSS}`,
        },
        props: {
          ...FRAME_BACKGROUND,
          lineHeight: 1.4,
          textShadows: NAME_SHADOWS,
          textStroke: { width: 0 },
          previewName: '莉瑟',
        },
      },
      'dialogue-wait-cursor': {
        rect: { x: 952, y: 936, w: 16, h: 16 },
        hidden: undefined,
        style: { color: PALETTE.accentStrong, fontFamily: BODY_FONT, fontWeight: 400 },
        props: {
          placement: 'text-end',
          fixedDefaultRect: { x: 948, y: 1028, w: 24, h: 24 },
          textEndOffsetX: 14,
          textEndOffsetY: 0,
          textEndSize: 18,
          ...pulsingDiamond(1400),
          auto: {
            ...autoCursor,
            ...pulsingDiamond(2200),
            color: PALETTE.accentStrong,
            size: 12,
            fontWeight: 400,
            letterSpacing: 0,
            glowBlur: 0,
          },
        },
      },
    },
  }
}

/**
 * Used for both cursors, which differ in pace: 1400 ms while waiting for the player and 2200 ms
 * under `auto`. It is spread into the surrounding props, so a member written after it wins.
 */
function pulsingDiamond(durationMs: number) {
  return {
    source: 'builtin',
    imageAsset: '',
    shape: 'diamond',
    accentColor: PALETTE.accentStrong,
    animation: 'pulse',
    durationMs,
  }
}

export const dialogueLayout = dialogueLayers({
  wingSelectorIds: { left: 'vui-64740af92b90af0cb917d25167b573a9', right: 'vui-6c442e017563b2538fe37609483b8f32' },
})

/**
 * The same layers as the layout, with members for `auto` that the layout leaves out, and with a
 * name and a recipe base of its own.
 */
export const dialogueBox: ThemePageDesign = {
  ...dialogueLayers({
    wingSelectorIds: { left: 'vui-c3f4bfb56a084287a783f4fb336f54a4', right: 'vui-284e31a88fd21ddf9327358bcd2c05c4' },
    autoCursor: { visible: true, text: 'Auto' },
  }),
  name: '对话框 · 握草·原',
  recipeBase: 'centred-dialogue',
}
