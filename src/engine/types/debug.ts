import type { Point } from '../base/coordinates'
import type { SubSystem } from './engine'

export const DEFAULT_TAB_KEY = '*默认'

export type DebugValue = number | boolean | string | Point

export interface DebugParameter {
  label: string | number
  value: DebugValue
  type?: 'value' | 'boolean'
  hidden?: boolean
  min?: number
  max?: number
  step?: number
  /** Further options of a binding are passed on unchanged. */
  [option: string]: unknown
}

export interface DebugChoice {
  label: string
  /** The value of each entry, by its text. */
  options: Record<string, string>
  value: string
}

interface DebugButton {
  on(event: 'click', handler: () => void): unknown
}

export interface DebugControls {
  addButton(options: { title: string }): DebugButton
  addSeparator(): void
}

export interface DebugFolder extends DebugControls {
  expanded: boolean
}

export interface DebugTab extends DebugControls {
  selected: boolean
  addChoice(choice: DebugChoice, onChange: (value: string) => void): void
}

/** One folder of the panel with its bindings. */
export interface EngineDebugItem {
  /** Adds one control for each tag of the record. */
  addBinding(parameters: Record<string, DebugParameter>): this
  onChanged(handler: (tag: string, value: DebugValue) => void): DebugFolder
  getFolder(): DebugFolder
}

/** Titles of tabs default to `DEFAULT_TAB_KEY`. */
export interface DebugPanel {
  /** Adds the tab when there is none of that title. */
  tab(title?: string): DebugTab
  recreateTab(title: string): DebugTab
  getDebugTabIndex(title?: string): number
  createPaneDebugger(folderTitle: string, tabTitle?: string): EngineDebugItem
}

export type DebugPanelBuilder = (panel: DebugPanel) => void

export interface EngineDebugSystemApi extends SubSystem {
  /** The builder runs only once a developer opens the panel, so players never pay for it. Returns its remover. */
  addPanelBuilder(build: DebugPanelBuilder): () => void
  /** Loads the panel's kit and shows the panel over the page. */
  open(): Promise<void>
  close(): void
}
