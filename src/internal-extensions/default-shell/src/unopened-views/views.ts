// No player opens these views: it shows the documents in `../../ui`, and whoever wants to change a system screen changes
// those. The views are what the classes of this package offer to a host that draws classes instead of documents. All
// that only they need is in this folder.
export { GALLERY_SCREEN_ID, GalleryScreenView } from './gallery-screen-view'
export { HISTORY_SCREEN_ID, HistoryScreenView } from './history-screen-view'
export { SAVE_SCREEN_ID, SaveScreenView, type SaveScreenViewProps } from './save-screen-view'
export { SETTINGS_SCREEN_ID, SettingsScreenView } from './settings-screen-view'
export { TITLE_SCREEN_ID, TitleScreenView } from './title-screen-view'
export { ToolbarView } from './toolbar-view'
