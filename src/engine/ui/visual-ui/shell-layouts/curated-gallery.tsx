import { readText } from '@engine/content/read'
import { CURATED_SHELL_DESIGNS, type CuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import { CuratedList } from './curated-list'
import { curatedLayoutRoot } from './curated-style'
import {
  type GalleryLayoutProps,
  ItemButton,
  ItemPicture,
  itemKey,
  OpenAction,
  useChosenItem,
  useItemTitle,
} from './items'
import { LayoutPager } from './pager'

export function CuratedShellGalleryLayout(props: GalleryLayoutProps<CuratedShellThemeId>) {
  const { themeId, services, shape, cells, onPage, onOpen, onIntent } = props
  const translate = useVisualUIInterfaceTranslator(services)
  const titleOf = useItemTitle(props)
  const { current, choose } = useChosenItem(cells.visible)
  if (!current) return null

  const common = { services, onIntent }
  const { hasDetail } = CURATED_SHELL_DESIGNS[themeId]
  return (
    <div {...curatedLayoutRoot(themeId, services)} data-gallery="">
      {hasDetail && (
        <div className="curated-detail">
          <ItemButton
            {...common}
            item={current}
            className="curated-gallery-feature"
            label={translate('全屏查看 {title}', { title: titleOf(current) })}
            onPress={onOpen}
          >
            <span className="curated-photo">
              <ItemPicture item={current} services={services} />
            </span>
          </ItemButton>
          <h3>{titleOf(current)}</h3>
          <p>{readText(current.description)}</p>
        </div>
      )}
      <CuratedList {...shape}>
        {cells.visible.map((item, index) => (
          <div key={itemKey(item, cells.firstIndex + index)} className="curated-cell-frame">
            <ItemButton
              {...common}
              item={item}
              className="curated-cell"
              label={titleOf(item)}
              isPressed={item === current}
              onPress={hasDetail ? choose : onOpen}
            >
              <span className="curated-photo">
                <ItemPicture item={item} services={services} />
              </span>
              <span className="curated-copy">
                <span>{titleOf(item)}</span>
              </span>
            </ItemButton>
          </div>
        ))}
      </CuratedList>
      <div className="curated-footer">
        {shape.scrollMode ? (
          <span />
        ) : (
          <LayoutPager
            className="curated-pager"
            services={services}
            page={cells.page}
            totalPages={cells.totalPages}
            onPage={onPage}
          />
        )}
        {hasDetail && <OpenAction {...common} item={current} className="curated-action" onPress={onOpen} />}
      </div>
    </div>
  )
}
