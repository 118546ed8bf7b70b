import { ownValue } from '@engine/base/records'
import { isColorKey } from '../data/color-keys'

const GLYPHS = ['lineHeight', 'textStroke']
const PRESSES = ['pressedOffsetY', 'pressedScale', 'transitionMs']
const FRAME = ['frameDecoration', ...GLYPHS]
const CHOICE = ['gap', 'bgImage', 'itemImage', 'itemHoverImage', 'itemPressedImage', 'itemDisabledImage', 'glow']
const CARDS = ['cardHoverLift', 'cardHoverScale', 'cardHoverRotation', 'cardHoverPerspective', 'cardTransitionMs']
const CARD_IMAGES = ['imageHoverScale', 'imageHoverSaturation', 'imageHoverBrightness', 'imageTransitionMs']
/** Without the two shell props, the designs' own save and gallery layouts would never show. */
const GRID = ['gap', 'cols', 'rows', 'shellPresentation', 'shellThemeId', ...CARDS, ...CARD_IMAGES]

/** What a theme may set beside colours. Every other prop says what the element shows or does, and is the author's. */
const VISUAL_PROPS: Readonly<Record<string, readonly string[]>> = {
  button: PRESSES,
  'toolbar-button': PRESSES,
  toolbar: ['showFill', 'bgImage'],
  tabs: [
    'barHeight',
    'gap',
    'activeFontWeight',
    'hoverOffsetY',
    'transitionMs',
    'indicatorInset',
    'indicatorOffsetY',
    'indicatorHeight',
    'indicatorRadius',
    'indicatorFlowerText',
    'indicatorFlowerSize',
    'stretch',
    'tabImage',
    'tabActiveImage',
  ],
  select: ['menuOffset', 'menuRadius', 'optionHeight'],
  switch: ['trackRadius', 'thumbWidthPercent', 'thumbHeightPercent', 'thumbInsetPercent', 'transitionMs'],
  slider: [
    'trackHeight',
    'trackRadius',
    'thumbSize',
    'thumbRingWidth',
    'valueFontFamily',
    'valueFontScale',
    'valueGap',
    'valueWidth',
    'valuePosition',
  ],
  paragraph: ['backdropOpacity', 'gap', 'textPadding', 'readStyle', ...FRAME],
  'choice-list': CHOICE,
  'choice-item': CHOICE,
  'choice-indicator': CHOICE,
  'choice-text': GLYPHS,
  'choice-number': GLYPHS,
  'dialogue-backdrop': FRAME,
  'dialogue-frame': FRAME,
  'dialogue-text': FRAME,
  'dialogue-name': FRAME,
  'dialogue-wait-cursor': [
    'source',
    'imageAsset',
    'shape',
    'animation',
    'placement',
    'textEndOffsetX',
    'textEndOffsetY',
    'textEndSize',
    'auto',
    ...GLYPHS,
  ],
  image: ['asset', 'fit'],
  'save-grid': GRID,
  'cg-gallery': GRID,
  'music-gallery': GRID,
  'fragment-gallery': GRID,
  'history-list': GRID,
}

export function isVisualProp(type: string, key: string): boolean {
  return isColorKey(key) || (ownValue(VISUAL_PROPS, type)?.includes(key) ?? false)
}
