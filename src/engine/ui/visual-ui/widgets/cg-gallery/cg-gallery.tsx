/*
 * Draws the gallery from what useCGGalleryState returns: the row of character tabs, then the cards
 * of one page or a notice that there are none, and over them the opened entry. Choosing a tab,
 * turning a page, opening and closing report back through that state's callbacks, so this
 * component keeps no state of its own. A loaded shell layout draws the cards and the notice
 * itself; when it is marked as a fallback, the notice still comes from the shell but the cards
 * come from GalleryGrid.
 */
import { readId } from '@engine/content/read'
import { useMemo } from 'react'
import { usePageLook } from '../../contexts'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { useWornShellLayout } from '../../shell-layouts/page-layouts'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { GalleryEmpty } from '../gallery/empty'
import { GalleryGrid } from '../gallery-grid/gallery-grid'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { CGCard, type CGCardDesign } from './card'
import { useCGCharacterTabsTemplate, VisualUICGCharacterTabs } from './character-tabs'
import { CGDetailView } from './detail-view'
import { DEFAULT_EMPTY_TEXT } from './read-cg-gallery'
import { useCGGalleryState } from './use-cg-gallery-state'
import './cg-gallery.css'

const PAGER_BELOW_PX = 49
const SPACE_UNDER_TABS_PX = 8

/** The pictures that the player has unlocked. A card opens its entry large. */
export function VisualUICGGallery({ el, services, renderTemplateElement }: WidgetProps) {
  const look = usePageLook()
  const shell = useWornShellLayout(el)
  const translate = useVisualUIInterfaceTranslator(services)
  const state = useCGGalleryState(el, services)
  const { gallery, imageServices, characterTabs, cells, page, opened } = state
  const { shape, cardsFillElement } = gallery

  const tabs = useCGCharacterTabsTemplate(el)
  // Undefined stands for "no tabs": it leaves out the row and puts the top of the overlay at 0.
  // The hook above runs even then, since hooks may not be called conditionally.
  const tabsHeight = characterTabs.length > 0 ? tabs.canvas.height : undefined
  // All cards share this one object. The memo keeps its identity across renders that only turn a
  // page or open an entry, so what the cards have in common does not look changed to them.
  const design = useMemo(
    (): CGCardDesign => ({
      el,
      gallery,
      services: imageServices,
      template: resolvePresetVisualUISubTemplate(el, 'cg-gallery', 'cg-item', look.id),
      renderTemplateElement,
      palette: shell?.palette,
    }),
    [el, gallery, imageServices, look, renderTemplateElement, shell?.palette],
  )
  // Must stay below the hooks above: returning earlier would change the number of hooks between
  // the loading render and the next one.
  if (shell?.layouts === 'loading') return null

  // Looks at all cells of the gallery and not at those of the current page, which are in
  // `page.visible`.
  const isEmpty = cells.length === 0
  // Only the default wording is translated, and only inside a shell. An author's own text is shown
  // as it was written; without a shell the default stays as it is, too.
  const emptyText =
    shell && gallery.emptyText === DEFAULT_EMPTY_TEXT ? translate(DEFAULT_EMPTY_TEXT) : gallery.emptyText
  // Tabs 40px high give 40 + 8 = 48, which clears the row and the gap below it. The value is used
  // only where the cards fill the element.
  const overlayTop = tabsHeight === undefined ? 0 : tabsHeight + SPACE_UNDER_TABS_PX
  return (
    <div
      className="vui-fill vui-cg-gallery"
      data-visual-ui-navigation-mode={shape.scrollMode ? 'scroll' : 'pagination'}
      data-visual-ui-shell-template-fallback={shell?.templateFallback}
      data-visual-ui-gallery-appearance={gallery.cardAppearance}
      style={{ gap: cardsFillElement || isEmpty ? SPACE_UNDER_TABS_PX : 12 }}
    >
      <SharedTemplateSheets>
        {tabsHeight !== undefined && (
          <VisualUICGCharacterTabs
            {...tabs}
            services={services}
            options={characterTabs}
            activeCharacter={state.character}
            onChange={state.chooseCharacter}
            ariaLabel={translate('筛选 CG 角色')}
            renderTemplateElement={renderTemplateElement}
          />
        )}
        {isEmpty ? (
          <div className="vui-cg-gallery-body">
            {shell?.layouts ? (
              <shell.layouts.GalleryEmpty themeId={shell.themeId} text={emptyText} />
            ) : (
              <GalleryEmpty of={{ el, services }} text={emptyText} radius={gallery.cardRadius} />
            )}
          </div>
        ) : shell?.layouts && !shell.templateFallback ? (
          <div className="vui-cg-gallery-body">
            <shell.layouts.GalleryLayout
              // Another character's pictures start anew, at the first one.
              key={state.character}
              themeId={shell.themeId}
              services={imageServices}
              shape={shape}
              cells={page}
              onPage={state.showPage}
              onOpen={state.open}
              onIntent={state.warm}
            />
          </div>
        ) : (
          <GalleryGrid
            {...{ el, services, renderTemplateElement, shape }}
            scrollRef={state.scrollRef}
            kind="cg-gallery"
            cells={page}
            onPage={state.showPage}
            accentColor={gallery.accentColor}
            pageNumbers={gallery.pageNumbers}
            overlay={cardsFillElement ? { topPx: overlayTop, pagerBelowPx: PAGER_BELOW_PX } : undefined}
          >
            {page.visible.map((cell, position) => (
              <CGCard
                key={readId(cell.entryId) || `at-${position}`}
                design={design}
                cell={cell}
                position={position}
                index={page.firstIndex + position}
                onOpen={state.open}
                onIntent={state.warm}
              />
            ))}
          </GalleryGrid>
        )}
      </SharedTemplateSheets>
      {opened && (
        <CGDetailView
          key={readId(opened.item.entryId)}
          {...{ el, gallery, renderTemplateElement }}
          {...opened}
          services={imageServices}
          index={cells.findIndex(({ entryId }) => entryId === opened.item.entryId)}
          onClosed={state.close}
        />
      )}
    </div>
  )
}
