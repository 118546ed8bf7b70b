import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import type { GalleryKind, GalleryOrderItem } from '@engine/types/visual-ui-runtime'
import { readList, readRecord } from '../read'
import { isGalleryOrderItem } from './order'

/** The two data lists that a gallery shows as one. */
interface GallerySources {
  /** Unlocked for every save. */
  readonly sharedSource: string
  /** Unlocked in the running game. */
  readonly slotSource: string
}

const DEFAULT_SOURCES: Readonly<Record<GalleryKind, GallerySources>> = {
  cg: shellUnlockSources(''),
  music: shellUnlockSources('Music'),
  fragment: shellUnlockSources('Fragments'),
}

function shellUnlockSources(kind: '' | 'Music' | 'Fragments'): GallerySources {
  const list = `ext:${DEFAULT_SHELL_EXTENSION_ID}.unlocked${kind}`
  return { sharedSource: `${list}Shared`, slotSource: `${list}Slot` }
}

/** The default shell's unlock lists. */
export function defaultGallerySources(kind: GalleryKind): GallerySources {
  return DEFAULT_SOURCES[kind]
}

/**
 * The name under which the order of a pair of sources is stored; undefined when the pair names no source. Projects
 * store this text, so its form must not change.
 */
export function galleryOrderScope(kind: GalleryKind, sharedSource = '', slotSource = ''): string | undefined {
  if (!sharedSource && !slotSource) return undefined
  const defaults = defaultGallerySources(kind)
  if (sharedSource === defaults.sharedSource && slotSource === defaults.slotSource) return kind
  return `${kind}:${JSON.stringify([sharedSource, slotSource])}`
}

interface GalleryOrderQuery {
  kind: GalleryKind
  sharedSource?: string
  slotSource?: string
  /** The setting that holds the order of the kind's default sources. */
  kindOrder: unknown
  /** The setting that holds every other order, each item with the `scope` that it belongs to. */
  sourceOrders: unknown
}

/** The stored order of a pair of sources. */
export function galleryOrderForSources(query: GalleryOrderQuery): readonly GalleryOrderItem[] {
  const scope = galleryOrderScope(query.kind, query.sharedSource, query.slotSource)
  if (scope === undefined) return []
  if (scope === query.kind) return readList(query.kindOrder).filter(isGalleryOrderItem)
  return readList(query.sourceOrders)
    .filter((item) => readRecord(item).scope === scope)
    .filter(isGalleryOrderItem)
}
