// The renderer and its widgets are a large part of the player. This module is fetched with the first document.
export { collectVisualUIAssets } from '@engine/ui/assets/declared-assets'
export { preloadVisualUIAssets } from '@engine/ui/assets/needs'
export { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
export { hasShellLayouts } from '@engine/ui/visual-ui/shell-layouts/layout-theme'
export { importLayouts } from '@engine/ui/visual-ui/shell-layouts/page-layouts'
export { FETCHED_WIDGETS, fetchWidgets } from '@engine/ui/visual-ui/widgets/table'
export { MountedDocument } from './mounted-document'
