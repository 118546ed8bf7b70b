// Themes made the dialogue boxes of their presets from several forms of the default one.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import { DIALOGUE_LOOKS, type DialogueLook } from '../data/dialogue-looks'
import { GALGAME_DIALOGUE_FONT, HANDWRITING_FONT_STACK } from '../data/fonts'
import { CENTERED_RECTS } from '../data/galgame-dialogue'
import { SUBTITLE_FONT_STACK } from '../data/manifests'
import { dialogueLayerIn } from '../presets/dialogue-layer'

const { cinematic } = DIALOGUE_LOOKS

/**
 * The cinematic look with its own font and sizes. The first three text shadows get the blurs 1.5,
 * 4 and 6 in order; a fourth would find no entry in the list and keep its own. The name keeps two
 * shadows at most.
 */
const CENTRED_LOOK: DialogueLook = {
  ...cinematic,
  fontFamily: SUBTITLE_FONT_STACK,
  text: {
    ...cinematic.text,
    fontSize: 34,
    spacingPercent: 8,
    lineHeight: 1.8,
    shadows: cinematic.text.shadows.map((shadow, index) => ({ ...shadow, blur: [1.5, 4, 6][index] ?? shadow.blur })),
  },
  name: { ...cinematic.name, fontSize: 26, spacingPercent: 15, shadows: cinematic.name.shadows.slice(0, 2) },
  decoration: {},
}

/**
 * Text and name are written out without spreading the cinematic ones, so later changes to those do
 * not reach this look. Whatever is not named here still comes from the cinematic look.
 */
const SPRING_BOOK_LOOK: DialogueLook = {
  ...cinematic,
  fontFamily: HANDWRITING_FONT_STACK,
  text: {
    fontSize: 29,
    fontWeight: 400,
    color: '#f4efe7',
    spacingPercent: 5.5,
    lineHeight: 1.8,
    shadows: [
      { offsetX: 0, offsetY: 1, blur: 2, color: 'rgba(4,18,20,0.58)' },
      { offsetX: 0, offsetY: 2, blur: 5, color: 'rgba(4,18,20,0.32)' },
    ],
  },
  name: {
    fontSize: 32,
    fontWeight: 500,
    color: '#a6e1d8',
    spacingPercent: 8,
    shadows: [{ offsetX: 0, offsetY: 1, blur: 3, color: 'rgba(4,18,20,0.5)' }],
  },
  gradient: { angle: 180, startColor: 'rgba(18,35,40,0.86)', endColor: 'rgba(27,45,49,0.9)' },
  radius: 18,
  decoration: {
    borderTop: '1px solid rgba(137,210,199,0.42)',
    borderRadius: '18px 18px 0 0',
    boxShadow: '0 -4px 18px rgba(4,18,20,0.2), inset 0 1px 0 rgba(218,244,237,0.12)',
  },
}

/**
 * The look is applied first and the layout after it, so the places and the alignment set here win
 * over those that `dialogueLayerIn` returns.
 */
function centredLayer(layer: VisualUIElement): VisualUIElement {
  const element = dialogueLayerIn(layer, CENTRED_LOOK)
  const { type, style, props } = element
  switch (type) {
    case 'dialogue-frame':
      return {
        ...element,
        rect: CENTERED_RECTS[type],
        props: {
          ...props,
          linearGradient: { enabled: false, ...CENTRED_LOOK.gradient },
          frameDecoration: EMPTY_DECORATION,
        },
      }
    case 'dialogue-text':
    case 'dialogue-name':
      return { ...element, rect: CENTERED_RECTS[type], style: { ...style, textAlign: 'center' } }
    case 'dialogue-wait-cursor':
      // Hidden, not left out: `recipeBase` maps element to element, so a variant cannot shorten
      // the list.
      return { ...element, hidden: true }
    default:
      return element
  }
}

/**
 * Changes only the font and the shadows of the name and the text. Other layers come back as the
 * same object, not as a copy.
 */
function sceneLayer(element: VisualUIElement): VisualUIElement {
  const { type, style, props } = element
  if (type !== 'dialogue-name' && type !== 'dialogue-text') return element
  return { ...element, style: { ...style, fontFamily: GALGAME_DIALOGUE_FONT }, props: { ...props, textShadows: [] } }
}

/**
 * `recipeBase` looks the function up by name and runs it over each element of the page. It caches
 * the result under the variant's name alone, without the file, so a variant belongs to one page
 * file, and its name must differ from the names of the files, which are keys of the same map.
 */
export const RECIPE_BASE_VARIANTS = {
  'scene-dialogue': sceneLayer,
  'centred-dialogue': centredLayer,
  'spring-book-dialogue': (element: VisualUIElement) => dialogueLayerIn(element, SPRING_BOOK_LOOK),
} satisfies Record<string, (element: VisualUIElement) => VisualUIElement>

export type RecipeBaseVariant = keyof typeof RECIPE_BASE_VARIANTS

/** Themes with these variants store their dialogue box without selector ids. */
export const BOXES_WITHOUT_SELECTOR_IDS: ReadonlySet<RecipeBaseVariant> = new Set([
  'scene-dialogue',
  'spring-book-dialogue',
])
