/*
 * Works out the order of a gallery's entries from two settings of the default shell extension: one
 * whose key depends on the gallery's kind, and `sourceOrders`, which is read for every kind. The
 * kind has to be settled first because it names the setting to read.
 */
import { galleryOrderForSources } from '@engine/content/gallery/sources'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import type { GalleryKind, GalleryOrderItem } from '@engine/types/visual-ui-runtime'
import { useMemo } from 'react'
import { createScopedSettings } from '../settings/scoped-settings'

const SHELL_UNLOCK_SOURCE = /^ext:qev\.internal\.default-shell\.unlocked(Music|Fragments)?(?:Shared|Slot)$/

const gallerySettings = createScopedSettings(DEFAULT_SHELL_EXTENSION_ID, 'gallery-screen')

/** Returns the project's order for the entries of a gallery. Without `givenKind`, the list's source tells the kind. */
export function useGalleryOrder(
  sharedSource: string,
  slotSource = '',
  givenKind?: GalleryKind,
): readonly GalleryOrderItem[] {
  // `||` rather than `??`: an empty `sharedSource` must also fall through to `slotSource`.
  const kind = givenKind ?? kindOfSource(sharedSource || slotSource)
  const [kindOrder] = gallerySettings.useValue(`${kind}Order`)
  const [sourceOrders] = gallerySettings.useValue('sourceOrders')
  return useMemo(
    () => galleryOrderForSources({ kind, sharedSource, slotSource, kindOrder, sourceOrders }),
    [kind, sharedSource, slotSource, kindOrder, sourceOrders],
  )
}

/**
 * A source ending in `unlockedMusicSlot` gives 'music'. `unlockedShared` matches without a
 * captured word, so it ends as 'cg', as does an empty or unmatched source.
 */
function kindOfSource(source: string): GalleryKind {
  const word = SHELL_UNLOCK_SOURCE.exec(source)?.[1]
  if (word === 'Music') return 'music'
  return word === 'Fragments' ? 'fragment' : 'cg'
}
