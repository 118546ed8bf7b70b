import { isRecord } from '@engine/base/records'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import type { GalleryKind, GalleryOrderItem } from '@engine/types/visual-ui-runtime'
import { useMemo } from 'react'
import { createScopedSettings } from '../settings/scoped-settings'

const SHELL_UNLOCK_SOURCE = /^ext:qev\.internal\.default-shell\.unlocked(Music|Fragments)?(?:Shared|Slot)$/

const gallerySettings = createScopedSettings(DEFAULT_SHELL_EXTENSION_ID, 'gallery-screen')

/** The order that the project has given the entries of a gallery. Without a kind, the list's source tells it. */
export function useGalleryOrder(
  sharedSource: string,
  slotSource = '',
  kind?: GalleryKind,
): readonly GalleryOrderItem[] {
  const [order] = gallerySettings.useValue(`${kind ?? kindOfSource(sharedSource || slotSource)}Order`)
  return useMemo(() => (Array.isArray(order) ? order.filter(isOrderItem) : []), [order])
}

function kindOfSource(source: string): GalleryKind {
  const word = SHELL_UNLOCK_SOURCE.exec(source)?.[1]
  if (word === 'Music') return 'music'
  return word === 'Fragments' ? 'fragment' : 'cg'
}

function isOrderItem(item: unknown): item is GalleryOrderItem {
  return isRecord(item) && typeof item.entryId === 'string'
}
