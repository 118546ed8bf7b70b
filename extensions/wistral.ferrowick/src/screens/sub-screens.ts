import type { VisualUIHandle } from '@qev-studio/sdk'
import { onClick, setHidden } from './elements'

/** The screens that open over the map and the workshop. `refresh` draws the screen below again after a change. */
export interface SubScreens {
  打开物品界面(refresh: () => void): Promise<void>
  打开制作手册(refresh: () => void): Promise<void>
  打开游玩指南(): Promise<void>
  openArchive(mode: 'save' | 'load'): Promise<void>
}

export interface SubScreenButtons {
  /** Whether a sub-screen is opening or open. */
  子界面打开(): boolean
  /** Opens the guide as its button does: never over another sub-screen. */
  打开游玩指南(): Promise<void>
}

interface Binding {
  subScreens: SubScreens
  refresh(): void
  /** Whether the player has chosen where to go next, after which nothing opens. */
  isLeaving(): boolean
}

export function 绑定子界面按钮(
  document: VisualUIHandle,
  { subScreens, refresh, isLeaving }: Binding,
): SubScreenButtons {
  let isOpen = false

  async function open(show: () => Promise<void>): Promise<void> {
    if (isOpen || isLeaving()) return
    isOpen = true
    setHidden(document, 'toolbar-error', true)
    try {
      await show()
    } catch (error) {
      setHidden(document, 'toolbar-error', false)
      console.warn('[ferrowick] 子界面无法打开', error)
    } finally {
      isOpen = false
    }
  }

  const openGuide = () => open(() => subScreens.打开游玩指南())
  onClick(document, 'save', () => void open(() => subScreens.openArchive('save')))
  onClick(document, 'load', () => void open(() => subScreens.openArchive('load')))
  onClick(document, 'bag', () => void open(() => subScreens.打开物品界面(refresh)))
  onClick(document, 'ledger', () => void open(() => subScreens.打开制作手册(refresh)))
  onClick(document, 'guide', () => void openGuide())
  return { 子界面打开: () => isOpen, 打开游玩指南: openGuide }
}
