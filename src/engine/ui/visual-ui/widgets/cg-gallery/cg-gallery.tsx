import type { GalleryEntry } from '@engine/content/gallery/entry'
import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useVisualUIStylePreset } from '../../contexts'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { GalleryEmpty } from '../gallery/empty'
import { galleryImageRules, galleryImageServices } from '../gallery/image-rules'
import { galleryItemSupportsAutomaticBitmap } from '../gallery/image-urls'
import { warmGalleryDetail } from '../gallery/images'
import { galleryPageOfCells } from '../gallery-grid/cells'
import { GalleryGrid } from '../gallery-grid/gallery-grid'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { CGCard, type CGCardDesign } from './card'
import { type CGCell, cgGalleryCells, useCGEntries } from './cells'
import { cgCharacterTabOptions } from './character-options'
import { useCGCharacterTabsTemplate, VisualUICGCharacterTabs } from './character-tabs'
import { CGDetailView } from './detail-view'
import { useVisibleImagePreload } from './preloaders'
import { readCGGallery } from './read-cg-gallery'
import { useCharacterFilter } from './use-character-filter'
import './cg-gallery.css'

const PAGER_BELOW_PX = 49
const SPACE_UNDER_TABS_PX = 8

interface Opened {
  item: GalleryEntry
  /** The card, which gets the focus back. */
  opener: HTMLElement
}

/** The pictures that the player has unlocked. A card opens its entry large. */
export function VisualUICGGallery({ el, services, renderTemplateElement }: WidgetProps) {
  const preset = useVisualUIStylePreset()
  const translate = useVisualUIInterfaceTranslator(services)
  const gallery = useMemo(() => readCGGallery(el, preset), [el, preset])
  const imageServices = galleryImageServices(services, galleryImageRules(el))
  const { shape, isSpringBook } = gallery

  const entries = useCGEntries(gallery, services)
  const [character, chooseCharacter] = useCharacterFilter(services)
  const cells = useMemo(() => cgGalleryCells(el, gallery, entries, character), [el, gallery, entries, character])
  const options = useMemo(() => cgCharacterTabOptions(el.props ?? {}, entries, translate), [el, entries, translate])
  const tabs = useCGCharacterTabsTemplate(el)
  const tabsHeight = gallery.showsCharacterTabs && options.length > 0 ? tabs.canvas.height : undefined

  const scrollRef = useRef<HTMLDivElement>(null)
  const [wantedPage, setWantedPage] = useState(0)
  const [opened, setOpened] = useState<Opened>()
  const listKey = [character, gallery.sharedSource, gallery.slotSource].join('\0')
  const [shownList, setShownList] = useState(listKey)
  if (shownList !== listKey) {
    setShownList(listKey)
    setWantedPage(0)
    setOpened(undefined)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list starts at its top.
  useLayoutEffect(() => {
    if (scrollRef.current) scrollRef.current.scrollTop = 0
  }, [listKey])

  const page = useMemo(() => galleryPageOfCells(cells, shape, wantedPage), [cells, shape, wantedPage])
  useVisibleImagePreload(el, imageServices, page.visible)

  const warm = useCallback(
    (item: CGCell) => {
      const { detailMode } = galleryImageRules(el)
      const isPrepared =
        detailMode === 'bitmap' || (detailMode === 'auto' && galleryItemSupportsAutomaticBitmap(item, imageServices))
      if (isPrepared) warmGalleryDetail(item, imageServices)
    },
    [el, imageServices],
  )
  const open = useCallback(
    (item: CGCell, opener: HTMLElement) => {
      warm(item)
      setOpened({ item, opener })
    },
    [warm],
  )
  const design = useMemo(
    (): CGCardDesign => ({
      el,
      gallery,
      services: imageServices,
      template: resolvePresetVisualUISubTemplate(el, 'cg-gallery', 'cg-item', preset),
      renderTemplateElement,
    }),
    [el, gallery, imageServices, preset, renderTemplateElement],
  )

  const isEmpty = cells.length === 0
  const overlayTop = tabsHeight === undefined ? 0 : tabsHeight + SPACE_UNDER_TABS_PX
  return (
    <div
      className="vui-fill vui-cg-gallery"
      data-visual-ui-navigation-mode={shape.scrollMode ? 'scroll' : 'pagination'}
      data-visual-ui-gallery-appearance={isSpringBook ? 'spring-book' : undefined}
      style={{ gap: isSpringBook || isEmpty ? SPACE_UNDER_TABS_PX : 12 }}
    >
      <SharedTemplateSheets>
        {tabsHeight !== undefined && (
          <VisualUICGCharacterTabs
            {...tabs}
            services={services}
            options={options}
            activeCharacter={character}
            onChange={chooseCharacter}
            ariaLabel={translate('筛选 CG 角色')}
            renderTemplateElement={renderTemplateElement}
          />
        )}
        {isEmpty ? (
          <div className="vui-cg-gallery-empty">
            <GalleryEmpty of={{ el, services }} text={gallery.emptyText} radius={gallery.cardRadius} />
          </div>
        ) : (
          <GalleryGrid
            {...{ el, services, renderTemplateElement, shape, scrollRef }}
            kind="cg-gallery"
            cells={page}
            onPage={setWantedPage}
            accentColor={gallery.accentColor}
            pageNumbers={gallery.pageNumbers}
            overlay={isSpringBook ? { topPx: overlayTop, pagerBelowPx: PAGER_BELOW_PX } : undefined}
          >
            {page.visible.map((cell, position) => (
              <CGCard
                key={String(cell.entryId || `at-${position}`)}
                design={design}
                cell={cell}
                position={position}
                index={page.firstIndex + position}
                onOpen={open}
                onIntent={warm}
              />
            ))}
          </GalleryGrid>
        )}
      </SharedTemplateSheets>
      {opened && (
        <CGDetailView
          key={String(opened.item.entryId)}
          {...{ el, gallery, renderTemplateElement }}
          {...opened}
          services={imageServices}
          index={cells.findIndex(({ entryId }) => entryId === opened.item.entryId)}
          onClosed={() => setOpened(undefined)}
        />
      )}
    </div>
  )
}
