import {
  CURATED_SHELL_DESIGNS,
  type CuratedShellThemeId,
  curatedAssetPath,
} from '@engine/themes/data/curated-shell-designs'
import { pad2 } from '../widgets/save-grid/formats'
import type { SaveSlot } from '../widgets/save-grid/slots'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import { CuratedList } from './curated-list'
import { curatedLayoutRoot } from './curated-style'
import { LayoutPager } from './pager'
import { emptyPictureText, type SaveLayoutProps, SlotAction, SlotChoice, slotTitle, useChosenSlot } from './slots'

type Props = SaveLayoutProps<CuratedShellThemeId>

export function CuratedShellSaveLayout({ themeId, services, grid, state, rootRef }: Props) {
  const translate = useVisualUIInterfaceTranslator(services)
  const { selected, choose } = useChosenSlot(state.slots)
  if (!selected) return null
  return (
    <div ref={rootRef} tabIndex={-1} {...curatedLayoutRoot(themeId, services)}>
      {CURATED_SHELL_DESIGNS[themeId].hasDetail && <SlotDetail {...{ themeId, services, grid }} slot={selected} />}
      <CuratedList {...grid}>
        {state.slots.map((slot) => (
          <SlotChoice
            key={slot.id}
            {...{ services, state, slot }}
            className="curated-cell"
            isSelected={slot === selected}
            onChoose={choose}
          >
            <SlotPhoto {...{ themeId, services, slot }} />
            <span className="curated-copy">
              <span className="curated-index">{pad2(slot.id)}</span>
              <span>{slotTitle(slot, grid, translate)}</span>
              {grid.showTime && slot.occupied && <time>{slot.time}</time>}
            </span>
            {slot === selected && (
              <span className="curated-selected" aria-hidden>
                ✓
              </span>
            )}
          </SlotChoice>
        ))}
      </CuratedList>
      <div className="curated-footer">
        {grid.scrollMode ? (
          <span />
        ) : (
          <LayoutPager className="curated-pager" services={services} totalPages={grid.totalPages} {...state} />
        )}
        <SlotAction {...{ services, grid, state }} slot={selected} className="curated-action" />
      </div>
    </div>
  )
}

interface SlotProps extends Pick<Props, 'themeId' | 'services'> {
  slot: SaveSlot
}

function SlotDetail({ themeId, services, grid, slot }: SlotProps & Pick<Props, 'grid'>) {
  const translate = useVisualUIInterfaceTranslator(services)
  return (
    <div className="curated-detail" data-visual-ui-selected-save-detail="">
      <SlotPhoto {...{ themeId, services, slot }} />
      <span className="curated-index">{pad2(slot.id)}</span>
      <h2>{slot.occupied ? slot.speaker : translate('空槽位')}</h2>
      {grid.showText && <p>{slot.text}</p>}
      {grid.showTime && <time>{slot.time}</time>}
    </div>
  )
}

function SlotPhoto({ themeId, services, slot }: SlotProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  const { ornament } = CURATED_SHELL_DESIGNS[themeId]
  return (
    <span className="curated-photo">
      {slot.image ? (
        <img src={slot.image} alt="" draggable={false} />
      ) : (
        <span className="curated-empty">
          {ornament ? (
            <img src={services.resolveAssetUrl(curatedAssetPath(ornament))} alt="" draggable={false} />
          ) : (
            emptyPictureText(slot, translate)
          )}
        </span>
      )}
    </span>
  )
}
