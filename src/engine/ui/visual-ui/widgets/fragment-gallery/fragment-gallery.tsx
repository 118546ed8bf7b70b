/*
 * Draws a gallery of story fragments by joining three parts: the settings read from the element,
 * the entries merged from their sources, and the state of a running replay. Entries become cells,
 * with locked ones added, and the cells of the wanted page go to the grid as cards. A press on a
 * card goes through the shared `replay` object, so all cards see the same busy state, and a
 * failure comes back as a note between the grid and its pager.
 */
import { readText } from '@engine/content/read'
import { useMemo, useRef, useState } from 'react'
import { usePageLook } from '../../contexts'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { GalleryEmpty } from '../gallery/empty'
import { useMergedGalleryItems } from '../gallery/use-gallery-items'
import { galleryPageOfCells } from '../gallery-grid/cells'
import { GalleryGrid } from '../gallery-grid/gallery-grid'
import { RoleText } from '../text/role-text'
import type { WidgetProps } from '../widget'
import { FragmentCard, type FragmentCardDesign } from './fragment-card'
import { fragmentGalleryCells, readFragmentGallery } from './read-fragment-gallery'
import { useFragmentReplay } from './use-fragment-replay'
import './fragment-gallery.css'

/** How far below the element the pager stands in the looks whose cards fill the whole element. */
const PAGER_BELOW_PX = { standard: undefined, filling: 49, archive: 36 }

/** The story fragments that the player has unlocked, to be played again. */
export function VisualUIFragmentGallery({ el, services, renderTemplateElement }: WidgetProps) {
  const look = usePageLook()
  // Reading yields a new object each time, so it is kept until the element or the look changes.
  const gallery = useMemo(() => readFragmentGallery(el, look), [el, look])
  const { shape, accentColor } = gallery
  const entries = useMergedGalleryItems(services, gallery.sharedSource, gallery.slotSource, 'fragment')
  const cells = fragmentGalleryCells(entries, gallery, services.mode === 'editor')
  // The page last asked for, which may be out of range once there are fewer cells. It is limited
  // at each render by `galleryPageOfCells`, so it needs no reset: with 2 pages, a wanted page 5
  // shows page 1, the last.
  const [wantedPage, setWantedPage] = useState(0)
  const scrollRef = useRef<HTMLDivElement>(null)
  const replay = useFragmentReplay(services)
  const template = useMemo(
    () => resolvePresetVisualUISubTemplate(el, 'fragment-gallery', 'fragment-item', look.id),
    [el, look],
  )
  // Must stay below the hooks above, which React needs to run in the same order at every render.
  // Locked cells count too, so this is reached with no entries and a total of 0.
  if (cells.length === 0) {
    return <GalleryEmpty of={{ el, services }} text={gallery.emptyText} radius={gallery.cardRadius} />
  }

  const design: FragmentCardDesign = { el, services, renderTemplateElement, gallery, template }
  // Cards need their index among all cells, not on the page: with 6 cells a page, the third card
  // of the second page has index 6 + 2 = 8.
  const page = galleryPageOfCells(cells, shape, wantedPage)
  // Undefined for the standard cards, which leaves the pager in the flow under the grid. The grid
  // also ignores the overlay in scroll mode.
  const pagerBelowPx = PAGER_BELOW_PX[gallery.cards]
  const note = replay.error && (
    <div role="alert" className="vui-fragment-error">
      <RoleText of={design} textRole="replayError" color={accentColor} text={replay.error} />
    </div>
  )
  return (
    <div
      className="vui-fill vui-fragment-gallery"
      data-visual-ui-navigation-mode={shape.scrollMode ? 'scroll' : 'pagination'}
      style={{ gap: gallery.gap }}
    >
      <SharedTemplateSheets>
        <GalleryGrid
          {...{ el, services, renderTemplateElement, shape, scrollRef, accentColor, note }}
          kind="fragment-gallery"
          cells={page}
          onPage={setWantedPage}
          overlay={pagerBelowPx === undefined ? undefined : { topPx: 0, pagerBelowPx }}
        >
          {page.visible.map((cell, position) => (
            <FragmentCard
              key={readText(cell.entryId) || `at-${page.firstIndex + position}`}
              {...{ design, replay, cell, position }}
              index={page.firstIndex + position}
            />
          ))}
        </GalleryGrid>
      </SharedTemplateSheets>
    </div>
  )
}
