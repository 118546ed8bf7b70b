import { createLogger } from '@engine/base/log'
import {
  DEFAULT_TAB_KEY,
  type DebugChoice,
  type DebugControls,
  type DebugFolder,
  type DebugPanel,
  type DebugParameter,
  type DebugTab,
  type DebugValue,
  type EngineDebugItem,
} from '@engine/types/debug'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import { type FolderApi, Pane, type TabApi, type TabPageApi } from 'tweakpane'

const log = createLogger('[EngineDebug]')

const CONTAINER_STYLE = 'position:fixed;top:8px;right:8px;width:320px;max-height:95vh;overflow:auto;z-index:2147483647'

type ChangeHandler = (tag: string, value: DebugValue) => void

/** The only importer of the panel kit. Import it on demand: players never need it. */
export class ParameterPanel implements DebugPanel {
  private readonly container = document.createElement('div')
  private readonly pane = new Pane({ container: this.container })
  private mainTab = this.addMainTab()

  constructor(parent: HTMLElement) {
    this.container.style.cssText = CONTAINER_STYLE
    this.container.setAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE, '')
    parent.append(this.container)
  }

  tab(title = DEFAULT_TAB_KEY): DebugTab {
    return new PanelTab(this.page(title))
  }

  recreateTab(title: string): DebugTab {
    const index = this.getDebugTabIndex(title)
    if (index >= 0) this.mainTab.removePage(index)
    return new PanelTab(this.mainTab.addPage({ title }))
  }

  getDebugTabIndex(title = DEFAULT_TAB_KEY): number {
    return this.mainTab.pages.findIndex((page) => page.title === title)
  }

  createPaneDebugger(folderTitle: string, tabTitle = DEFAULT_TAB_KEY): EngineDebugItem {
    return new QEVEngineDebugItem(this.page(tabTitle).addFolder({ title: folderTitle }))
  }

  clear(): void {
    this.mainTab.dispose()
    this.mainTab = this.addMainTab()
  }

  dispose(): void {
    this.pane.dispose()
    this.container.remove()
  }

  private addMainTab(): TabApi {
    return this.pane.addTab({ pages: [{ title: DEFAULT_TAB_KEY }] })
  }

  private page(title: string): TabPageApi {
    const page = this.mainTab.pages[this.getDebugTabIndex(title)]
    if (page) return page
    log.debug('Tab page not found, create a new one.')
    return this.mainTab.addPage({ title })
  }
}

class PanelControls<Rack extends TabPageApi | FolderApi> implements DebugControls {
  constructor(protected readonly rack: Rack) {}

  addButton(options: { title: string }) {
    return this.rack.addButton(options)
  }

  addSeparator(): void {
    this.rack.addBlade({ view: 'separator' })
  }
}

class PanelTab extends PanelControls<TabPageApi> implements DebugTab {
  get selected(): boolean {
    return this.rack.selected
  }

  set selected(selected: boolean) {
    this.rack.selected = selected
  }

  addChoice({ label, options, value }: DebugChoice, onChange: (value: string) => void): void {
    this.rack.addBinding({ value }, 'value', { label, options }).on('change', (event) => onChange(event.value))
  }
}

class PanelFolder extends PanelControls<FolderApi> implements DebugFolder {
  get expanded(): boolean {
    return this.rack.expanded
  }

  set expanded(expanded: boolean) {
    this.rack.expanded = expanded
  }
}

class QEVEngineDebugItem implements EngineDebugItem {
  private readonly handlers: ChangeHandler[] = []

  constructor(private readonly folder: FolderApi) {}

  addBinding(parameters: Record<string, DebugParameter>): this {
    for (const [tag, parameter] of Object.entries(parameters)) {
      const { label, type, value: _value, hidden = false, ...options } = parameter
      const isCheckBox = type === 'boolean'
      const target: { value: DebugValue } = isCheckBox ? { value: hidden } : parameter
      this.folder
        .addBinding(target, 'value', { ...options, label: String(label), tag, hidden: hidden && !isCheckBox })
        .on('change', ({ value }) => {
          for (const handler of this.handlers) handler(tag, value)
        })
    }
    return this
  }

  onChanged(handler: ChangeHandler): DebugFolder {
    this.handlers.push(handler)
    return this.getFolder()
  }

  getFolder(): DebugFolder {
    return new PanelFolder(this.folder)
  }
}
