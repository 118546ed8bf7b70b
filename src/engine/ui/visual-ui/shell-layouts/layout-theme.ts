// Which save grids and CG galleries wear the layout of a theme. Asked for every one, so it needs no code of the themes.
import { ownValue } from '@engine/base/records'
import { type CuratedShellThemeId, isCuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { SELECTED_SHELL_THEME_DESIGNS, type SelectedShellThemeId } from '@engine/themes/data/selected-shell-designs'
import type { VisualUIElement } from '@engine/types/visual-ui'

export type ShellLayoutThemeId = SelectedShellThemeId | CuratedShellThemeId

const ELEMENT_TYPES = ['save-grid', 'cg-gallery']

export function selectedShellLayoutTheme({ type, props = {} }: VisualUIElement): ShellLayoutThemeId | undefined {
  const { shellThemeId, shellPresentation } = props
  if (!ELEMENT_TYPES.includes(type)) return undefined
  if (isCuratedShellThemeId(shellThemeId)) return shellPresentation === 'curated' ? shellThemeId : undefined
  if (!isSelectedShellThemeId(shellThemeId)) return undefined
  const { composition } = SELECTED_SHELL_THEME_DESIGNS[shellThemeId]
  return shellPresentation === (composition === 'axis' ? 'axis-grid' : 'scene-focus') ? shellThemeId : undefined
}

export function hasShellLayouts(themeId: unknown): boolean {
  return isCuratedShellThemeId(themeId) || isSelectedShellThemeId(themeId)
}

function isSelectedShellThemeId(value: unknown): value is SelectedShellThemeId {
  return typeof value === 'string' && ownValue(SELECTED_SHELL_THEME_DESIGNS, value) !== undefined
}
