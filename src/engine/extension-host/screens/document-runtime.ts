// The renderer and its widgets are a large part of the player. This module is fetched with the first document.
export { collectVisualUIAssets } from '@engine/ui/assets/declared-assets'
export { preloadVisualUIAssets } from '@engine/ui/assets/needs'
export { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
export { fetchInStoryWidgets, fetchWidgets } from '@engine/ui/visual-ui/widgets/table'
export { MountedDocument } from './mounted-document'
