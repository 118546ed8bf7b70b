// The system screens of a game that brings none of its own. The player shows the documents in `ui`; the classes add
// the keys and controllers that a document cannot carry. None of them exposes its own view to the player.
import { injectSharedShellStyle } from './unopened-views/screen-chrome/shared-style'

export { visualUI } from './documents'
export { GalleryScreen } from './gallery-screen/gallery-screen'
export { HistoryScreen } from './history-screen/history-screen'
export { manifest } from './manifest'
export { SaveScreen } from './save-screen/save-screen'
export { SettingsScreen } from './settings-screen/settings-screen'
export { TitleScreen } from './title-screen/title-screen'
export { Toolbar } from './toolbar/toolbar'

injectSharedShellStyle()
