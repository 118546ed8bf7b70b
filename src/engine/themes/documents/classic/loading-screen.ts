import { deepFreeze } from '@engine/base/records'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import basePage from '../../../../internal-extensions/default-shell/ui/loading-screen.json'

// Parsed without a source name, which gives the elements the selector ids that all themes share.
const { document } = parseVisualUIDocument(basePage)

/** The classic theme leaves the default shell's loading screen as it is. */
export const classicLoadingScreen = deepFreeze<VisualUIDocument>({
  ...document,
  themePreset: 'classic',
  themeRecipeBase: { elements: document.elements },
})
