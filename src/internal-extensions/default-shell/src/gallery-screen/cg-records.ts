/*
 * Turns the parameters of gallery calls into new unlock lists. A scene becomes a record of its own
 * or part of a scene album, while pictures go into a picture album; both kinds of album pass
 * through one merge that differs only in how the content is extended. The functions return the
 * lists they were given when a call lacks what it needs. Prefixes keep the ids of the two album
 * kinds apart, and a lone scene uses its bare id.
 */
import { assetParamPaths, gallerySceneSnapshots } from '@qev-studio/sdk'
import { IMAGE_ALBUM_PREFIX, SCENE_ALBUM_PREFIX } from './entry-ids'
import { parseLayerSnapshots, parseSceneLighting, pickCoverImage } from './scene-snapshot'
import { fileTitle, optionalTrimmedText, splitCharacterNames } from './texts'
import {
  appendEntry,
  hasEntryId,
  inBothLists,
  isInEither,
  isRecord,
  isThis,
  keepEntries,
  replaceEntries,
  type StoredRecord,
  type UnlockLists,
  type UnlockTarget,
} from './unlock-lists'

/** A record that the CG gallery can show. */
export interface CGEntry extends StoredRecord {
  readonly entryId: string
  readonly sceneId: string
  readonly layers: readonly (StoredRecord & { readonly assetPath: string })[]
}

const isFilledText = (value: unknown) => typeof value === 'string' && value !== ''

/**
 * Stored data may hold anything, so each level is checked before it is read. At least one layer is
 * required, and a null among the layers makes the entry invalid instead of throwing.
 */
export function isValidCGEntry(entry: unknown): entry is CGEntry {
  if (!isRecord(entry) || !isFilledText(entry.entryId) || !isFilledText(entry.sceneId)) return false
  const { layers } = entry
  return Array.isArray(layers) && layers.length > 0 && layers.every((layer) => isFilledText(layer?.assetPath))
}

/** Unlocks one scene, or, with an album id or further scenes, adds to an album of scenes. */
export function addScene(lists: UnlockLists, params: StoredRecord, target: UnlockTarget): UnlockLists {
  const sceneId = optionalTrimmedText(params.scene)
  if (!sceneId) {
    console.warn('[gallery] 「加入鉴赏」缺少场景,已跳过:', params)
    return lists
  }
  const furtherScenes = gallerySceneSnapshots(params._cgScenes)
  const albumId = optionalTrimmedText(params.album)
  // Scene `a` alone is stored as `a`. With album `x` it goes to `cg-scene-album:x`, and with
  // further scenes but no album id to `cg-scene-album:a`.
  if (!albumId && furtherScenes.length === 0) return addSingleScene(lists, sceneId, params, target)

  const layers = parseLayerSnapshots(params._sceneLayers)
  // Without layers for the leading scene the whole call is dropped, further scenes included.
  if (layers.length === 0) return lists
  const title = optionalTrimmedText(params._sceneName) ?? sceneId
  const scenes = [{ sceneId, title, layers, lighting: parseSceneLighting(params._sceneLighting) }, ...furtherScenes]
  return addToAlbum(lists, target, {
    entryId: SCENE_ALBUM_PREFIX + (albumId ?? sceneId),
    title: optionalTrimmedText(params.title),
    characters: splitCharacterNames(params.characters),
    extend(existing) {
      // Stored scenes come before the new ones, so the album goes on taking its scene id, layers
      // and cover from the scene that opened it.
      const all = gallerySceneSnapshots([...gallerySceneSnapshots(existing?.scenes), ...scenes])
      const [first] = all
      return {
        sceneId: first?.sceneId,
        title: albumId ?? first?.title,
        layers: first?.layers,
        lighting: first?.lighting,
        coverImage: pickCoverImage(first?.layers ?? []),
        scenes: all,
      }
    },
  })
}

/** A scene keeps the title and the layers it was first unlocked with; only its characters follow later calls. */
function addSingleScene(
  lists: UnlockLists,
  sceneId: string,
  params: StoredRecord,
  { scope, beforeReplay }: UnlockTarget,
): UnlockLists {
  const characters = splitCharacterNames(params.characters)
  const isKnown = hasEntryId(sceneId)
  // A scene that was known before the replay is left entirely alone, characters included.
  if (isInEither(beforeReplay, isKnown)) return lists
  if (isInEither(lists, isKnown)) return setCharacters(lists, sceneId, characters)

  const layers = parseLayerSnapshots(params._sceneLayers)
  if (layers.length === 0) {
    console.warn('[gallery] 「加入鉴赏」layers 快照缺失或为空,已跳过:', { sceneId })
    return lists
  }
  // The title falls back from the call's own to the scene's name, then to the scene id.
  const record = {
    entryId: sceneId,
    title: optionalTrimmedText(params.title) ?? optionalTrimmedText(params._sceneName) ?? sceneId,
    sceneId,
    layers,
    lighting: parseSceneLighting(params._sceneLighting),
    coverImage: pickCoverImage(layers),
    characters,
  }
  return appendEntry(lists, scope, record, isValidCGEntry)
}

/** Adds pictures to an album of pictures. Without an album id the first picture names the album. */
export function addImages(lists: UnlockLists, params: StoredRecord, target: UnlockTarget): UnlockLists {
  const images = assetParamPaths(params, 'image', '_cgImage')
  const [firstImage] = images
  if (firstImage === undefined) return lists
  const albumId = optionalTrimmedText(params.album)
  const entryId = IMAGE_ALBUM_PREFIX + (albumId ?? firstImage)
  return addToAlbum(lists, target, {
    entryId,
    title: optionalTrimmedText(params.title),
    characters: splitCharacterNames(params.characters),
    extend(existing) {
      // A set keeps the order of first insertion: stored `a, b` with new `b, c` gives `a, b, c`,
      // and `a` remains the cover.
      const earlier = Array.isArray(existing?.images) ? existing.images.filter(optionalTrimmedText) : []
      const all = [...new Set([...earlier, ...images])]
      // Pictures have no scene, yet `isValidCGEntry` demands a scene id and a layer. The entry id
      // and the first picture fill those places.
      return {
        sceneId: entryId,
        title: albumId ?? fileTitle(firstImage),
        images: all,
        layers: [{ assetPath: all[0] }],
        coverImage: all[0],
      }
    },
  })
}

interface AlbumAddition {
  entryId: string
  title: string | undefined
  characters: string[] | undefined
  /** Returns what the album holds now, with the title for an album that has none yet. */
  extend(existing: StoredRecord | undefined): StoredRecord
}

/** An album may stand in both lists, each with what was unlocked under its scope. They share title and characters. */
function addToAlbum(lists: UnlockLists, { scope, beforeReplay }: UnlockTarget, album: AlbumAddition): UnlockLists {
  const { entryId } = album
  const isAlbum = hasEntryId(entryId)
  // Content is extended only from the list of the call's scope. The other list is consulted just
  // for a title and characters to inherit.
  const existing = lists[scope].find(isAlbum)
  const known = existing ?? lists.shared.find(isAlbum) ?? lists.slot.find(isAlbum)
  // For an album known before the replay, the call's title and characters are ignored, but its
  // content is still added.
  const { title, characters }: Partial<AlbumAddition> = isInEither(beforeReplay, isAlbum) ? {} : album
  const content = album.extend(existing)
  // The order matters: stored fields come first, new content replaces them, and the title is
  // settled last. If the call has no title, a stored `T` wins over the album id that `extend`
  // proposes.
  const record = {
    ...existing,
    entryId,
    ...content,
    title: title ?? known?.title ?? content.title,
    characters: characters ?? known?.characters,
  }
  // Replacing by identity keeps the album's place in the list.
  const changed = existing
    ? { ...lists, [scope]: replaceEntries(lists[scope], isThis(existing), () => record) }
    : appendEntry(lists, scope, record, isValidCGEntry)
  // The record above already has the characters; this carries them to the album's entry in the
  // other list.
  return setCharacters(changed, entryId, characters)
}

/**
 * Undefined leaves the stored characters as they are, whereas an empty array replaces them.
 */
function setCharacters(lists: UnlockLists, entryId: string, characters: string[] | undefined): UnlockLists {
  if (!characters) return lists
  return inBothLists(lists, (list) => replaceEntries(list, hasEntryId(entryId), (entry) => ({ ...entry, characters })))
}

/**
 * One album id can name a picture album and a scene album, and both are removed from both lists.
 * Entries that are not records stay.
 */
export function removeAlbum(lists: UnlockLists, params: StoredRecord): UnlockLists {
  const albumId = optionalTrimmedText(params.album)
  if (!albumId) return lists
  const removed = [IMAGE_ALBUM_PREFIX + albumId, SCENE_ALBUM_PREFIX + albumId]
  return inBothLists(lists, (list) =>
    keepEntries(list, (entry) => !isRecord(entry) || !removed.includes(String(entry.entryId))),
  )
}

/** Removes the scene's own record, and every album that begins with the scene. */
export function removeScene(lists: UnlockLists, params: StoredRecord): UnlockLists {
  const sceneId = optionalTrimmedText(params.scene)
  if (!sceneId) {
    console.warn('[gallery] 「移除鉴赏」缺少场景,已跳过')
    return lists
  }
  // An album's `sceneId` is that of its first scene, so an album that holds the scene further back
  // survives. Entries that fail the validity check are dropped along the way.
  return inBothLists(lists, (list) => keepEntries(list, (entry) => isValidCGEntry(entry) && entry.sceneId !== sceneId))
}
