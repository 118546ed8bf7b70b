// What the save layouts of all designs have in common.
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type ReactNode, type RefObject, useState } from 'react'
import { clickOnceByKey } from '../keyboard-controls'
import { FallbackDeleteButton } from '../widgets/save-grid/cell'
import type { SaveGrid } from '../widgets/save-grid/read-save-grid'
import { type SaveSlot, saveSlotLabel } from '../widgets/save-grid/slots'
import type { SaveSlots } from '../widgets/save-grid/use-save-slots'
import { type InterfaceTranslator, useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import type { ShellLayoutThemeId } from './layout-theme'

export interface SaveLayoutProps<ThemeId = ShellLayoutThemeId> {
  themeId: ThemeId
  services: VisualUIRuntimeServices
  grid: SaveGrid
  state: SaveSlots
  /** For the root: the slots change places inside it. */
  rootRef: RefObject<HTMLDivElement | null>
}

/** The slot that the player chose, or else the first. A click on a slot only chooses it. */
export function useChosenSlot(slots: readonly SaveSlot[]) {
  const [chosenId, choose] = useState<number>()
  return { selected: slots.find(({ id }) => id === chosenId) ?? slots[0], choose }
}

export function slotTitle(slot: SaveSlot, { showText }: SaveGrid, translate: InterfaceTranslator): string {
  if (!slot.occupied) return translate('空槽位')
  return (showText && slot.text) || slot.speaker
}

/** Stands where a slot has no picture, which a save may lack too. */
export function emptyPictureText({ occupied }: SaveSlot, translate: InterfaceTranslator): string {
  return occupied ? '—' : translate('空槽位')
}

interface ChoiceProps extends Pick<SaveLayoutProps, 'services' | 'state'> {
  slot: SaveSlot
  isSelected: boolean
  onChoose(slot: number): void
  /** Of the button. The frame around it, which also holds the delete button, has the same with "-frame". */
  className: string
  children: ReactNode
}

export function SlotChoice({ services, state, slot, isSelected, onChoose, className, children }: ChoiceProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  const { management } = state
  const { id, occupied } = slot
  return (
    <div className={`${className}-frame`} {...management?.slotProps(id, occupied)}>
      <button
        type="button"
        className={className}
        aria-label={translate('选择存档槽位 {id}', { id })}
        aria-pressed={isSelected}
        disabled={!state.interactive || state.busy}
        onClick={() => onChoose(id)}
      >
        {children}
      </button>
      {occupied && management && <FallbackDeleteButton {...management.deleteControl(id)} />}
    </div>
  )
}

interface ActionProps extends Pick<SaveLayoutProps, 'services' | 'grid' | 'state'> {
  slot: SaveSlot
  className: string
}

/** Saves to the chosen slot, or loads from it. */
export function SlotAction({ services, grid, state, slot, className }: ActionProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  return (
    <button
      type="button"
      className={className}
      aria-label={saveSlotLabel(slot, translate)}
      aria-busy={state.working || undefined}
      disabled={!state.interactive || state.busy || (grid.mode === 'load' && !slot.occupied)}
      onKeyDown={clickOnceByKey}
      onClick={() => state.onActivate(slot.id)}
    >
      <span>{translate(grid.mode === 'save' ? '保存' : '读取')}</span>
      <span aria-hidden>→</span>
    </button>
  )
}
