/*
 * Turns the recipe and the design of a theme into props for the root of a layout. The colours
 * become custom properties, which all elements inside inherit, and importing the module also loads
 * the style sheet.
 */
import { SELECTED_SHELL_THEME_RECIPES } from '@engine/themes/data/recipes'
import { SELECTED_SHELL_THEME_DESIGNS, type SelectedShellThemeId } from '@engine/themes/data/selected-shell-designs'
import type { InlineStyle } from '../../text/paint/css-values'
import './selected.css'

/** For the root of a scene-focus or axis-grid layout. */
export function selectedLayoutRoot(themeId: SelectedShellThemeId) {
  // The same id reads both tables, so a theme needs an entry in each.
  const { palette, typography } = SELECTED_SHELL_THEME_RECIPES[themeId]
  const { text, textMuted, border, accent, accentMuted, surface } = palette
  const { composition, treatment, selection, selectionText, frame } = SELECTED_SHELL_THEME_DESIGNS[themeId]
  const style: InlineStyle = {
    fontFamily: typography.fontFamily,
    '--shell-ink': text,
    '--shell-soft': textMuted,
    '--shell-line': border,
    '--shell-accent': accent,
    '--shell-accent-muted': accentMuted,
    '--shell-surface': surface,
    '--shell-selection': selection,
    '--shell-selection-text': selectionText,
    '--shell-frame': frame,
  }
  // Callers spread this, so an attribute that they write after it replaces the one given here.
  return {
    className: 'vui-selected-layout',
    'data-visual-ui-shell-layout': composition === 'axis' ? 'axis-grid' : 'scene-focus',
    'data-shell-theme': themeId,
    'data-shell-treatment': treatment,
    style,
  }
}
