// Some themes were made from another form of the dialogue box or of the toolbar than the default shell has now.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { TOOLBAR_BUTTON_ROLE, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'

export const RECIPE_BASE_VARIANTS = {
  /** A toolbar whose tools are of the type "toolbar-button". */
  'toolbar-buttons': (element: VisualUIElement) =>
    visualUISubTemplateRole(element) === TOOLBAR_BUTTON_ROLE ? { ...element, type: 'toolbar-button' } : element,
  /** A dialogue box in the font of the scene themes, without shadows under its glyphs. */
  'scene-dialogue': (element: VisualUIElement) => {
    const { type, style, props } = element
    if (type !== 'dialogue-name' && type !== 'dialogue-text') return element
    return { ...element, style: { ...style, fontFamily: GALGAME_DIALOGUE_FONT }, props: { ...props, textShadows: [] } }
  },
} satisfies Record<string, (element: VisualUIElement) => VisualUIElement>

export type RecipeBaseVariant = keyof typeof RECIPE_BASE_VARIANTS
