// All that is fetched with the first page that has a save grid or a CG gallery in the layout of a theme.
import { loadDocumentThemes } from '@engine/themes/apply/document-themes'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { selectedShellCustomTemplateKinds } from './custom-templates'
import type { ShellLayoutThemeId } from './layout-theme'
import { SelectedShellGalleryEmpty } from './selected-empty'
import { SelectedShellGalleryLayout } from './selected-gallery'
import { SelectedShellSaveLayout } from './selected-save'

export type ShellLayouts = Awaited<ReturnType<typeof loadShellLayouts>>

export async function loadShellLayouts(themeIds: readonly ShellLayoutThemeId[]) {
  const documentThemes = await loadDocumentThemes(themeIds)
  return {
    SaveLayout: SelectedShellSaveLayout,
    GalleryLayout: SelectedShellGalleryLayout,
    GalleryEmpty: SelectedShellGalleryEmpty,
    customTemplateKinds: (element: VisualUIElement, themeId: ShellLayoutThemeId) =>
      selectedShellCustomTemplateKinds(element, themeId, documentThemes),
  }
}
