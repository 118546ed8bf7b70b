import { readText } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIStyle } from '@engine/types/visual-ui'

/** A theme colors the cards of the music and the fragment gallery through custom properties in the element's CSS. */
export function usesShellCardColors(style: VisualUIStyle | undefined, look: PageLook): boolean {
  return look.wearsShellLayouts && readText(style?.customCss).includes('--selected-shell-card-fill:')
}
