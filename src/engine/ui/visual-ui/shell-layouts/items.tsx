// What the gallery layouts of all designs have in common.
import { readId, readText } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type ReactNode, useState } from 'react'
import type { CGCell } from '../widgets/cg-gallery/cells'
import { GalleryLayerStack } from '../widgets/gallery/layer-stack'
import type { GalleryGridShape, GalleryPageOfCells } from '../widgets/gallery-grid/cells'
import { SOUND_TARGET } from '../widgets/sound-targets'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import type { ShellLayoutThemeId } from './layout-theme'

export interface GalleryLayoutProps<ThemeId = ShellLayoutThemeId> {
  themeId: ThemeId
  services: VisualUIRuntimeServices
  shape: GalleryGridShape
  cells: GalleryPageOfCells
  onPage(page: number): void
  /** Opens the entry large. The opener gets the focus back. */
  onOpen(item: CGCell, opener: HTMLElement): void
  /** The player is about to look at the entry. */
  onIntent(item: CGCell): void
}

/** Cells that only fill the gallery, or whose entry is still locked, cannot be pressed. */
export function isOpenItem(item: CGCell): boolean {
  return item.__visualUILocked !== true && item.visualUIPlaceholder !== true
}

/** The item that the player chose, or else the first. A list that is built anew holds it under the same id. */
export function useChosenItem(items: readonly CGCell[]) {
  const [chosen, choose] = useState<CGCell>()
  const current =
    items.find((item) => item === chosen || (chosen?.entryId !== undefined && item.entryId === chosen.entryId)) ??
    items[0]
  return { current, choose }
}

/** `index` is the item's place in the whole gallery. */
export function itemKey({ entryId }: CGCell, index: number): string {
  return readId(entryId) || `at-${index}`
}

export function useItemTitle({ services }: Pick<GalleryLayoutProps, 'services'>): (item: CGCell) => string {
  const translate = useVisualUIInterfaceTranslator(services)
  return (item) => readText(item.title) || translate('未命名影像')
}

interface ButtonProps extends Pick<GalleryLayoutProps, 'services' | 'onIntent'> {
  item: CGCell
  className: string
  label?: string
  isPressed?: boolean
  onPress(item: CGCell, button: HTMLElement): void
  children: ReactNode
}

export function ItemButton({ services, onIntent, item, className, label, isPressed, onPress, children }: ButtonProps) {
  const announce = () => onIntent(item)
  const isLive = services.mode === 'runtime' && isOpenItem(item)
  return (
    <button
      type="button"
      className={className}
      aria-label={label}
      aria-pressed={isPressed}
      disabled={!isLive}
      onPointerEnter={announce}
      onPointerDown={announce}
      onFocus={announce}
      onClick={(event) => onPress(item, event.currentTarget)}
      {...SOUND_TARGET}
    >
      {children}
    </button>
  )
}

export function ItemPicture({ item, services }: Pick<ButtonProps, 'item' | 'services'>) {
  const titleOf = useItemTitle({ services })
  return <GalleryLayerStack item={item} services={services} alt={titleOf(item)} />
}

/** Shows the current picture large. */
export function OpenAction(props: Omit<ButtonProps, 'children'>) {
  const translate = useVisualUIInterfaceTranslator(props.services)
  return (
    <ItemButton {...props}>
      <span>{translate('展开画面')}</span>
      <span aria-hidden>→</span>
    </ItemButton>
  )
}
