import { importChecked } from '@engine/base/late-code'
import { isPersonalizationShellThemeId } from '../types/theme'
import type { VisualUIDocument } from '../types/visual-ui'

/** Dresses a screen in a theme. All code and pages of the themes are fetched on first use. */
export async function applyThemeOnDemand(document: VisualUIDocument, themeId: string): Promise<VisualUIDocument> {
  if (!isPersonalizationShellThemeId(themeId)) throw new Error(`[visual-ui] 未知的界面主题 "${themeId}"`)
  const { applyThemeWithPages } = await importChecked(() => import('./apply/apply-theme'))
  return applyThemeWithPages(document, themeId)
}
