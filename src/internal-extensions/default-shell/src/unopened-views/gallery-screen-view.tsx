/*
 * Shows the gallery grid and, above it, the entry that is open. Entries come from two variables,
 * are merged and put in the configured order, and become cards; items that are not valid entries
 * become locked tiles. Pressing a card stores its entry in openEntry, which mounts the full view,
 * and that view clears the state again after its fade.
 */
import { arrangeGallerySlots, type EngineSDKContext, useExtensionContext } from '@qev-studio/sdk'
import { useMemo, useState } from 'react'
import { type CGEntry, isValidCGEntry } from '../gallery-screen/cg-records'
import { manifest } from '../manifest'
import { GalleryCard } from './gallery-card'
import { GalleryFullView } from './gallery-full-view'
import css from './gallery-screen-view.css?inline'
import { CloseButton } from './screen-chrome/buttons'
import { Entrance, ScreenHeader, ScreenOverlay } from './screen-chrome/screen'
import { hiddenAt, useClosePhase } from './screen-chrome/use-motion'
import { useMiddleClick } from './screen-chrome/use-window-event'

export const GALLERY_SCREEN_ID = 'gallery-screen'

const FIRST_CARD_DELAY_MS = 140
/**
 * Card 0 enters after 140 ms and card 3 after 140 + 3 * 36 = 248 ms. From card 12 on the delay
 * stays at 572 ms, however long the list is.
 */
const CARD_STAGGER_MS = 36
/** Later cards are below the screen's edge, and enter with this one. */
const LAST_STAGGERED_CARD = 12

export function GalleryScreenView() {
  const context = useExtensionContext()
  const { phase, requestClose } = useClosePhase(context, GALLERY_SCREEN_ID)
  const items = useGalleryEntries(context)
  const [openEntry, setOpenEntry] = useState<CGEntry>()

  // The full view handles Escape and the middle click itself, so the screen must ignore them
  // meanwhile or one event would close both. openEntry stays set until the fade is over, which
  // covers that time too. The header's close button does not pass through this check.
  function requestCloseUnlessOpen(): void {
    if (!openEntry) requestClose()
  }

  useMiddleClick(requestCloseUnlessOpen)

  return (
    <ScreenOverlay css={css} className="qev-gallery" phase={phase} onRequestClose={requestCloseUnlessOpen}>
      <ScreenHeader
        eyebrow="Gallery"
        title="鉴赏室"
        rightSlot={
          <>
            <span className="qev-header-count">{items.length} 张</span>
            <CloseButton onClick={requestClose} />
          </>
        }
      />
      <div className="qev-screen-scroll qev-shell-scrollbar">
        {items.length === 0 && (
          <Entrance className="qev-gallery-empty" hidden={hiddenAt('translateY(14px)')} delay={180}>
            还没有解锁任何鉴赏内容
          </Entrance>
        )}
        <div className="qev-gallery-grid">
          {items.map((item, index) =>
            isValidCGEntry(item) ? (
              <GalleryCard
                key={item.entryId}
                entry={item}
                delay={FIRST_CARD_DELAY_MS + Math.min(index, LAST_STAGGERED_CARD) * CARD_STAGGER_MS}
                onOpen={() => setOpenEntry(item)}
              />
            ) : (
              <div
                key={String(item.entryId)}
                className="qev-gallery-tile qev-gallery-locked"
                role="img"
                aria-label="???"
                aria-disabled
              >
                🔒
              </div>
            ),
          )}
        </div>
      </div>
      {openEntry && (
        <GalleryFullView key={openEntry.entryId} entry={openEntry} onClose={() => setOpenEntry(undefined)} />
      )}
    </ScreenOverlay>
  )
}

/** The unlocked entries in the project's order, with a locked one for each configured entry that is missing. */
function useGalleryEntries({ settings, variables, asset }: EngineSDKContext) {
  const [order] = settings.useValue('cgOrder')
  const [shared] = variables.useValue(`${manifest.id}.unlockedShared`)
  const [slot] = variables.useValue(`${manifest.id}.unlockedSlot`)
  // The list is rebuilt only when one of its sources changes, not when an entry is opened or
  // closed.
  return useMemo(() => {
    const byId = new Map<string, CGEntry>()
    // Shared entries come first, so the shared copy wins when both lists hold the same entryId. An
    // unset variable adds a single undefined, which the filter drops.
    for (const entry of [shared, slot].flat().filter(isValidCGEntry)) {
      if (!byId.has(entry.entryId)) byId.set(entry.entryId, entry)
    }
    // The Map hands over its values in insertion order, shared before slot. The result can also
    // hold placeholders for configured entries that are not unlocked, so the grid tests each item
    // again before it draws a card.
    return arrangeGallerySlots([...byId.values()], order, (path) => asset.resolve(path).url)
  }, [order, shared, slot, asset])
}
