import { parseCssColor } from '@engine/base/css-color'
import { readList } from '@engine/content/read'
import { detectVisualUIThemePage } from '@engine/themes/data/page-kind'
import { PAGE_LOOKS, type PageLook } from '@engine/themes/data/page-looks'
import { THEME_LOOKS } from '@engine/themes/data/theme-looks'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '@engine/themes/data/theme-recipes'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'

/** A theme decides over the document's own preset. */
export function pageLookOf({ themePreset, stylePreset = 'dark' }: VisualUIDocument): PageLook {
  return PAGE_LOOKS[themePreset ? THEME_LOOKS[themePreset].page : stylePreset]
}

/** Removes the shadows that the page's look does not draw. Returns undefined when the page keeps them all. */
export function shadowSuppressionCss(document: VisualUIDocument, pageId: string): string | undefined {
  const { shadows } = pageLookOf(document)
  if (shadows === 'all' || document.stylePresetEffects?.suppressShadows === false) return undefined
  // The white title menu of the light themes stands on the scene, and has no ground but its shadows.
  const isTitle = document.themePreset && detectVisualUIThemePage(document.elements) === 'title'
  if (shadows === 'none' && isTitle) return undefined
  const boxShadow = shadows === 'none' ? 'box-shadow: none !important;' : ''
  const page = `[data-visual-ui-page="${pageId}"]`
  return [
    `${page} *, ${page} ::before, ${page} ::after { text-shadow: none !important; ${boxShadow} }`,
    `${page} [data-visual-ui-drop-shadow] { filter: none !important; }`,
  ].join('\n')
}

/** Puts a halo in the colour of the page around dark text that lies on the scene. */
export function textHaloCss({ themePreset, elements }: VisualUIDocument, pageId: string): string | undefined {
  if (!themePreset) return undefined
  const { hasTextOnScene, hasInkOnTitle } = THEME_LOOKS[themePreset]
  const { canvas, text, textMuted } = PERSONALIZATION_SHELL_THEME_RECIPES[themePreset].palette
  let texts: string | undefined
  if (hasTextOnScene) texts = textsBesidePanels(elements, textMuted)
  if (hasInkOnTitle && detectVisualUIThemePage(elements) === 'title') texts = plainTextsIn(text)
  const halo = [2, 4, 8, 8, 16].map((blur) => `0 0 ${blur}px ${canvas}`).join()
  return texts && `[data-visual-ui-page="${pageId}"] ${texts} { text-shadow: ${halo} !important; }`
}

/** Undefined when an author gave the way back another colour or a shadow. */
function textsBesidePanels(elements: readonly VisualUIElement[], themeColor: string): string | undefined {
  const { color, textShadows } = elements.find(({ id }) => id === 'close-btn')?.style ?? {}
  if (color !== themeColor || readList(textShadows).length > 0) return undefined
  return ':is([data-visual-ui-id="close-btn"], .vui-music-player) [data-visual-ui-text-paint]'
}

/**
 * Texts in this colour, of any alpha, without a shadow. Outlines and gradients are left out, as a halo would cover them.
 * The texts are known by their inline style, since those in groups have no id.
 */
function plainTextsIn(themeColor: string): string | undefined {
  const color = parseCssColor(themeColor)
  if (!color) return undefined
  const channels = `${color.red}, ${color.green}, ${color.blue}`
  const isInColor = `:is([style*=" color: rgb(${channels})"], [style*=" color: rgba(${channels},"])`
  const lacks = (name: string, none: string) => `:is([style*="${name}: ${none}"], :not([style*="${name}"]))`
  const isPlain = `${lacks('text-shadow', 'none')}${lacks('text-stroke', '0px')}:not([style*="background-clip"])`
  return `[data-visual-ui-text-paint]${isInColor}${isPlain}`
}

/** How much of the stage a loading page hides, as the alpha of a colour. */
const WASH_ALPHA = 'd9'

/**
 * Some themes write dark ink on a loading page without a ground, and the stage behind it may still be black. Returns
 * undefined for every other page, and where an author chose another colour for the text.
 */
export function loadingWash({ themePreset, elements }: VisualUIDocument): string | undefined {
  if (!themePreset || THEME_LOOKS[themePreset].templates === 'dark') return undefined
  if (detectVisualUIThemePage(elements) !== 'loading') return undefined
  const { canvas, text } = PERSONALIZATION_SHELL_THEME_RECIPES[themePreset].palette
  const title = elements.find(({ id }) => id === 'loading-title')
  return title?.style?.color === text ? `${canvas}${WASH_ALPHA}` : undefined
}
