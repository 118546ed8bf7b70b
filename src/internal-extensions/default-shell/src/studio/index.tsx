// What the authoring studio loads of this package. The player never does.
export { SettingsPage as settingsPage } from './settings-page'
