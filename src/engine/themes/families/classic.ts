// The classic theme keeps the default shell's look, without gradients and frames.
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { EMPTY_DECORATION } from '@engine/ui/visual-ui/document/dialogue-layers'
import { rewriteCss } from '../data/css-declarations'
import { mapThemeElementTree } from '../data/document-tools'
import { dress, type ElementPatch } from './element-patch'

/**
 * Anchored at the end only, so `repeating-conic-gradient` and prefixed forms match as well.
 */
const GRADIENT_FUNCTION = /(?:linear|radial|conic)-gradient$/i

export function applyClassicShellTheme(document: VisualUIDocument): VisualUIDocument {
  return { ...document, elements: document.elements.map(applyClassicShellThemeToElement) }
}

export function applyClassicShellThemeToElement(root: VisualUIElement): VisualUIElement {
  // Two patches per element, in this order: gradients leave what the author wrote, then the fixed
  // look of the type is laid over the result.
  return mapThemeElementTree(root, (element) => {
    const { style = {}, props } = element
    // `linearGradient` is replaced only where it exists, so other elements gain no such prop.
    const plain = dress(element, {
      style: typeof style.customCss === 'string' ? { customCss: withoutGradients(style.customCss) } : {},
      props: props?.linearGradient === undefined ? undefined : { linearGradient: NO_GRADIENT },
    })
    return dress(plain, classicLook(element.type))
  })
}

const NO_GRADIENT = { enabled: false, angle: 180, startColor: 'transparent', endColor: 'transparent' }

function classicLook(type: string): ElementPatch {
  switch (type) {
    case 'dialogue-frame':
      return { style: { fill: 'rgba(0,0,0,.5)' } }
    case 'paragraph':
      return {
        style: { fill: 'transparent', borderWidth: 0, backdropBlur: 0 },
        props: {
          backgroundImage: '',
          backdropColor: 'transparent',
          backdropOpacity: 0,
          frameDecoration: EMPTY_DECORATION,
        },
      }
    case 'background-mask':
      return { style: { fill: 'transparent', opacity: 0 } }
    default:
      return {}
  }
}

/**
 * A declaration goes as a whole, even if the gradient is just one layer: `background: url(…),
 * linear-gradient(…)` loses its picture too.
 */
function withoutGradients(css: string): string {
  // Lower-casing matters because CSS function names ignore case, as in `RADIAL-gradient(`.
  if (!css.toLowerCase().includes('-gradient(')) return css
  return rewriteCss(css, ({ text, tokens, property }) => {
    // Looking at tokens tells a real function from the same letters in a string or comment, which
    // pass the check above.
    const hasGradient = tokens.some(({ type, value }) => type === 'function' && GRADIENT_FUNCTION.test(value))
    return property && hasGradient ? undefined : text
  })
}
