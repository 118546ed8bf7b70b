/*
 * Draws the gallery of a shell theme, in one of two arrangements around a single current picture.
 * Curated themes go to their own layout; for the others the theme's design picks the axis or the
 * scene composition. The root component resolves the current item once and hands it down with the
 * function that changes it, so preview, title, counter and strip agree. Wings, numbers and
 * thumbnails only choose an item, while the preview and the action button open it.
 */
import { readText } from '@engine/content/read'
import { isCuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { SELECTED_SHELL_THEME_DESIGNS, type SelectedShellThemeId } from '@engine/themes/data/selected-shell-designs'
import type { CGCell } from '../widgets/cg-gallery/cells'
import { pad2 } from '../widgets/save-grid/formats'
import { scrollSideways } from '../widgets/scroll-sideways'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import { CuratedShellGalleryLayout } from './curated-gallery'
import {
  type GalleryLayoutProps,
  ItemButton,
  ItemPicture,
  isOpenItem,
  itemKey,
  OpenAction,
  useChosenItem,
  useItemTitle,
} from './items'
import { LayoutPager } from './pager'
import { selectedLayoutRoot } from './selected-style'

export function SelectedShellGalleryLayout({ themeId, ...props }: GalleryLayoutProps) {
  // The check also narrows the type of themeId, so each branch receives an id that its own design
  // tables contain.
  return isCuratedShellThemeId(themeId) ? (
    <CuratedShellGalleryLayout {...props} themeId={themeId} />
  ) : (
    <DesignGalleryLayout {...props} themeId={themeId} />
  )
}

/**
 * What both compositions receive. The item is already known to exist here, so the parts below need
 * no check for an empty gallery.
 */
interface CompositionProps extends GalleryLayoutProps {
  current: CGCell
  choose(item: CGCell): void
}

function DesignGalleryLayout(props: GalleryLayoutProps<SelectedShellThemeId>) {
  const { themeId, services, shape, cells, onPage } = props
  const { current, choose } = useChosenItem(cells.visible)
  // Without a current item there is nothing to preview or count, so the root and the pager are
  // left out as well. The hook stands above this return because React needs the same hooks on
  // every render.
  if (!current) return null
  // Any composition other than "axis" is drawn as a scene.
  const Composition = SELECTED_SHELL_THEME_DESIGNS[themeId].composition === 'axis' ? AxisComposition : SceneComposition
  return (
    <div {...selectedLayoutRoot(themeId)} data-gallery="">
      <Composition {...props} current={current} choose={choose} />
      {!shape.scrollMode && cells.totalPages > 1 && (
        <LayoutPager
          className="shell-pages"
          services={services}
          page={cells.page}
          totalPages={cells.totalPages}
          onPage={onPage}
        />
      )}
    </div>
  )
}

function AxisComposition(props: CompositionProps) {
  const { services, shape, cells, onIntent, current, choose } = props
  const titleOf = useItemTitle(props)
  // The row of numbers appears only in scroll mode; otherwise the parent may add a pager instead.
  // The numbers count from 1 within the visible cells, whereas their keys add firstIndex, which
  // keeps them tied to the place in the whole gallery.
  return (
    <>
      <Wing {...props} by={-1} label="上一幅 {title}" glyph="←" />
      <Preview {...props} />
      <Wing {...props} by={1} label="下一幅 {title}" glyph="→" />
      <div className="shell-axis-info">
        <Counter {...props} />
        <h3>{titleOf(current)}</h3>
        <OpenAction {...{ services, onIntent }} item={current} className="shell-action" onPress={props.onOpen} />
      </div>
      {shape.scrollMode && (
        <div className="shell-numbers" data-visual-ui-scroll-container onWheel={scrollSideways}>
          {cells.visible.map((item, index) => (
            <ItemButton
              key={itemKey(item, cells.firstIndex + index)}
              {...{ services, onIntent, item }}
              className="shell-number"
              label={titleOf(item)}
              isPressed={item === current}
              onPress={choose}
            >
              {pad2(index + 1)}
            </ItemButton>
          ))}
        </div>
      )}
    </>
  )
}

/**
 * The label is a translation key whose {title} is filled with the neighbour's title. The glyph is
 * hidden from screen readers, which hear the label.
 */
interface WingProps extends CompositionProps {
  by: 1 | -1
  label: string
  glyph: string
}

/** The picture before or after the current one. The list goes round, and passes over locked entries. */
function Wing({ services, cells, onIntent, current, choose, by, label, glyph }: WingProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  const titleOf = useItemTitle({ services })
  // The current item stays in the list even when it is locked. Without it indexOf would give -1,
  // and the steps would start from the wrong place.
  const items = cells.visible.filter((item) => item === current || isOpenItem(item))
  // Of 4 items, a step back from index 0 gives -1, which at() reads as the last one; a step on
  // from index 3 gives 4 % 4 = 0, the first.
  const neighbour = items.at((items.indexOf(current) + by) % items.length) ?? current
  // With a single item both steps lead back to it, so neither wing is drawn. With two items both
  // wings show the same neighbour.
  if (neighbour === current) return null
  return (
    <ItemButton
      {...{ services, onIntent }}
      item={neighbour}
      className={`shell-gallery-wing ${by > 0 ? 'shell-gallery-wing-next' : ''}`}
      label={translate(label, { title: titleOf(neighbour) })}
      onPress={choose}
    >
      <span className="shell-image">
        <ItemPicture item={neighbour} services={services} />
      </span>
      <span className="shell-gallery-arrow" aria-hidden>
        {glyph}
      </span>
    </ItemButton>
  )
}

function SceneComposition(props: CompositionProps) {
  const { services, shape, cells, onIntent, current, choose } = props
  const titleOf = useItemTitle(props)
  // The strip lists locked items too, unlike the wings. The wheel handler is attached in both
  // modes, but the strip is marked as a scroll container only in scroll mode.
  return (
    <>
      <div className="shell-detail">
        <Counter {...props} />
        <h2>{titleOf(current)}</h2>
        <p>{readText(current.description)}</p>
        <OpenAction {...{ services, onIntent }} item={current} className="shell-action" onPress={props.onOpen} />
      </div>
      <Preview {...props} />
      <div
        className="shell-strip"
        data-visual-ui-scroll-container={shape.scrollMode || undefined}
        onWheel={scrollSideways}
      >
        {cells.visible.map((item, index) => (
          <ItemButton
            key={itemKey(item, cells.firstIndex + index)}
            {...{ services, onIntent, item }}
            className="shell-thumbnail"
            label={titleOf(item)}
            isPressed={item === current}
            onPress={choose}
          >
            <span className="shell-image">
              <ItemPicture item={item} services={services} />
            </span>
          </ItemButton>
        ))}
      </div>
    </>
  )
}

/**
 * A press here opens the current item through onOpen, where the wings and thumbnails call choose.
 */
function Preview({ services, onIntent, onOpen, current }: CompositionProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  const titleOf = useItemTitle({ services })
  return (
    <ItemButton
      {...{ services, onIntent }}
      item={current}
      className="shell-preview"
      label={translate('全屏查看 {title}', { title: titleOf(current) })}
      onPress={onOpen}
    >
      <span className="shell-image">
        <ItemPicture item={current} services={services} />
      </span>
    </ItemButton>
  )
}

function Counter({ cells, current }: CompositionProps) {
  // The place counts through the whole gallery and not just the page: with firstIndex 12, the
  // third visible cell is 12 + 2 + 1 = 15.
  const place = cells.firstIndex + cells.visible.indexOf(current) + 1
  return <span className="shell-kicker">{`${pad2(place)} / ${pad2(cells.cellCount)}`}</span>
}
