import { designTokens } from './design-tokens'
import sharedCss from './shared-style.css?inline'

export const SHARED_STYLE_ID = 'qev-default-shell-shared-style'

/** The tokens hold inside an element of the class "qev-shell", so the game's own page does not inherit them. */
function tokenRule(): string {
  const declarations = Object.entries(designTokens).map(([name, value]) => {
    if (typeof value === 'string') return `--qev-${name}:${value}`
    return `--qev-${name}:${value}${name.startsWith('dur') ? 'ms' : 'px'}`
  })
  return `.qev-shell,.qev-shell-scrollbar{${declarations.join(';')}}`
}

/** Adds the tokens, keyframes and common rules to the page, once. A view brings its own sheet when it is drawn. */
export function injectSharedShellStyle(): void {
  if (typeof document === 'undefined' || document.getElementById(SHARED_STYLE_ID)) return
  const style = document.createElement('style')
  style.id = SHARED_STYLE_ID
  style.textContent = tokenRule() + sharedCss
  document.head.append(style)
}
