// Finds the entries that a project can unlock, without playing it.
import { defaultGallerySources, gallerySceneSnapshots } from '@qev-studio/sdk'
import type {
  GalleryComponent,
  GallerySourcesState,
  StoryBlock,
  StoryChapter,
  StoryScene,
  StorySnapshot,
} from '@qev-studio/studio-ui'
import { fragmentEntryId, IMAGE_ALBUM_PREFIX, SCENE_ALBUM_PREFIX } from '../gallery-screen/entry-ids'
import { parseLayerSnapshots } from '../gallery-screen/scene-snapshot'
import { fileTitle, optionalTrimmedText } from '../gallery-screen/texts'
import { isRecord, type StoredRecord } from '../gallery-screen/unlock-lists'
import { manifest } from '../manifest'
import type { EntrySource, GalleryKind, GalleryOrderEntry } from './order'

/**
 * Compared with the last segment of a call's target. The switch in `describeEntry` has a case for
 * each of these, so a new id needs one there too.
 */
const GALLERY_METHOD_IDS = [
  'add-to-gallery',
  'add-cg-to-gallery',
  'add-single-cg-to-gallery',
  'add-music-to-gallery',
  'add-fragment-to-gallery',
] as const
type GalleryMethodId = (typeof GALLERY_METHOD_IDS)[number]

/** Why a block's entry cannot be told from the project. */
type IssueReason = 'dynamic' | 'invalid' | 'custom'

export interface CatalogIssue {
  reason: IssueReason
  source: EntrySource
}

interface GalleryCatalog {
  /**
   * In the order in which the story first unlocks them.
   */
  entries: GalleryOrderEntry[]
  issues: CatalogIssue[]
}

/** What a block asks of a gallery method. */
interface GalleryCall {
  method: GalleryMethodId
  params: StoredRecord
  /**
   * Set when a scene block falls back to its own picture; it then takes the place of the scene's
   * layers as the cover.
   */
  previewImage?: string
}

/**
 * `addEntry` supplies the sources, because a single block knows just its own place.
 */
type EntryDescription = Omit<GalleryOrderEntry, 'sources'>

/**
 * Flags may be stored as booleans or as text. A missing value is neither on nor off, so a block
 * without flags is enabled and adds itself to the gallery.
 */
const isSwitchedOn = (value: unknown) => value === true || value === 'true'
const isSwitchedOff = (value: unknown) => value === false || value === 'false'

/**
 * Walks the enabled chapters and fragments in story order. Each enabled block yields an entry, an
 * issue or nothing, and entries with the same kind and id are merged on the way.
 */
export function collectGalleryCatalog({ chapters, scenes }: StorySnapshot): GalleryCatalog {
  const entries = new Map<string, GalleryOrderEntry>()
  const issues: CatalogIssue[] = []

  // A string is the reason of an issue, an object describes an entry, and undefined means that the
  // block is left out of both lists. A call that lacks its main parameter becomes `invalid` here.
  function readBlock(block: StoryBlock): EntryDescription | IssueReason | undefined {
    const call = readGalleryCall(block, scenes)
    return typeof call === 'object' ? (describeEntry(call, chapters, scenes) ?? 'invalid') : call
  }

  // Goes depth first, a block before its children. The order matters, since the first explicit
  // call names an entry.
  function visit(blocks: readonly StoryBlock[], place: Pick<EntrySource, 'chapter' | 'fragment'>): void {
    for (const block of blocks) {
      // Skips the children as well, because the recursion sits below this line.
      if (isSwitchedOn(block.props?.disabled)) continue
      const source = {
        ...place,
        block: block.id || block.type || '',
        automatic: block.type !== 'callExtensionFunction',
      }
      const found = readBlock(block)
      if (typeof found === 'string') issues.push({ reason: found, source })
      else if (found) addEntry(entries, found, source)
      // Children are visited whatever the block itself gave, so a group that unlocks nothing still
      // passes on the music inside it.
      visit(block.children ?? [], place)
    }
  }

  for (const chapter of chapters) {
    if (isSwitchedOn(chapter.disabled)) continue
    for (const fragment of chapter.fragments) {
      if (isSwitchedOn(fragment.disabled)) continue
      visit(fragment.blocks, { chapter: chapter.name ?? chapter.id, fragment: fragment.name ?? '' })
    }
  }
  return { entries: [...entries.values()], issues }
}

/** An entry that is unlocked at several places appears once. The first explicit call names it. */
function addEntry(entries: Map<string, GalleryOrderEntry>, entry: EntryDescription, source: EntrySource): void {
  // The kind is part of the key, so a picture and a piece of music with equal ids stay two
  // entries.
  const key = `${entry.kind}:${entry.entryId}`
  const known = entries.get(key) ?? { ...entry, sources: [] }
  // `every` is true for an empty list, so an explicit call that comes first counts too. With an
  // automatic 'Gate', then calls titled 'The gate' and 'Again', the title ends as 'The gate'.
  const isFirstExplicit = !source.automatic && known.sources.every(({ automatic }) => automatic)
  // Setting a known key keeps its position in the map. Id, album flag and asset stay those of the
  // first place, while an empty cover is filled by the first later place that has pictures.
  entries.set(key, {
    ...known,
    title: isFirstExplicit ? entry.title : known.title,
    previewLayers: known.previewLayers.length > 0 ? known.previewLayers : entry.previewLayers,
    sources: [...known.sources, source],
  })
}

/** Returns undefined for a block that has no part in the galleries. */
function readGalleryCall(block: StoryBlock, scenes: readonly StoryScene[]): GalleryCall | IssueReason | undefined {
  const props = block.props ?? {}
  switch (block.type) {
    case 'scene':
      if (isSwitchedOff(props.autoAddToGallery)) return undefined
      return isCustomTarget(props, 'add-to-gallery') ? 'custom' : readSceneBlock(block, scenes)
    case 'sound':
    case 'bgm':
      // A sound of any other type, or of none, counts as music.
      if (isSwitchedOff(props.autoAddToGallery) || props.soundType === 'SE' || props.soundType === 'VOCAL')
        return undefined
      if (isCustomTarget(props, 'add-music-to-gallery')) return 'custom'
      // A missing `uri` is passed on as it is; `describeEntry` then finds no audio and the block
      // ends as `invalid`.
      return { method: 'add-music-to-gallery', params: { audio: props.uri, title: props.galleryTitle } }
    case 'callExtensionFunction':
      return readMethodBlock(props)
    default:
      return undefined
  }
}

/**
 * A block that names no target uses this package's own method. Any other target is custom, as its
 * effect cannot be read from the project.
 */
function isCustomTarget(props: StoredRecord, method: GalleryMethodId): boolean {
  const target = optionalTrimmedText(props.galleryMethodTarget)
  return target !== undefined && target !== `${manifest.id}/${method}`
}

/**
 * Prefers the project's scene and falls back to the block's own picture. With neither, the block
 * is `invalid`.
 */
function readSceneBlock({ id, props = {} }: StoryBlock, scenes: readonly StoryScene[]): GalleryCall | IssueReason {
  const method = 'add-to-gallery'
  const scene = findById(scenes, optionalTrimmedText(props.sceneId))
  // A scene that exists but has no layers also falls through to the picture.
  if (scene?.layers?.length) return { method, params: { scene: scene.id, _sceneName: scene.name } }
  const uri = optionalTrimmedText(props.uri)
  if (!uri) return 'invalid'
  // The block id makes the entry id, as in `legacy-scene:b` for block `b`; the picture's path
  // stands in when the block has no id.
  const params = { scene: `legacy-scene:${id || uri}`, _sceneName: optionalTrimmedText(props.sceneName) ?? uri }
  return { method, params, previewImage: uri }
}

/**
 * These decide which entry is unlocked or whether it is an album, so a variable in one of them
 * makes the call `dynamic`.
 */
const READ_PARAMS = ['scene', 'album', 'image', 'audio', 'fragment', 'chapterId', '_cgScenes'] as const
/** Parameters without which the entry can still be told. */
const DISPLAY_PARAMS = ['title', 'cover', '_sceneName', '_sceneLayers'] as const

function readMethodBlock(props: StoredRecord): GalleryCall | IssueReason | undefined {
  const target = optionalTrimmedText(props.target) ?? ''
  // Without a slash `lastIndexOf` gives -1, so the slice starts at 0 and keeps the whole target.
  // For `town/add-to-gallery` it keeps `add-to-gallery`, which the next check but one then reports
  // as custom.
  const method = GALLERY_METHOD_IDS.find((id) => id === target.slice(target.lastIndexOf('/') + 1))
  if (!method) return undefined
  if (target !== `${manifest.id}/${method}`) return 'custom'
  const given = readParams(props.paramsJson)
  if (!given) return 'invalid'
  if (READ_PARAMS.some((name) => isVariable(given[name]))) return 'dynamic'
  // A variable title is left out instead of failing the call, so the title falls back to the album
  // or scene name.
  const names = [...READ_PARAMS, ...DISPLAY_PARAMS.filter((name) => !isVariable(given[name]))]
  return { method, params: Object.fromEntries(names.map((name) => [name, literalOf(given[name])])) }
}

/**
 * Empty text and a missing value both count as no parameters. Broken JSON, or a value that is no
 * record, gives undefined and so an `invalid` issue.
 */
function readParams(json: unknown): StoredRecord | undefined {
  try {
    const params: unknown = typeof json === 'string' ? JSON.parse(json || '{}') : (json ?? {})
    return isRecord(params) ? params : undefined
  } catch {
    return undefined
  }
}

const isVariable = (value: unknown) => isRecord(value) && value.kind === 'var'
/**
 * Parameters may be wrapped as `{ kind: 'lit', value: 'gate' }` or given plainly as 'gate'; both
 * come out as 'gate'.
 */
const literalOf = (value: unknown) => (isRecord(value) && value.kind === 'lit' ? value.value : value)

/** Returns undefined when the call does not name its scene, picture, music or fragment. */
function describeEntry(
  { method, params, previewImage }: GalleryCall,
  chapters: readonly StoryChapter[],
  scenes: readonly StoryScene[],
): EntryDescription | undefined {
  const text = (name: string) => optionalTrimmedText(params[name])
  const title = text('title')
  switch (method) {
    case 'add-to-gallery': {
      const sceneId = text('scene')
      if (!sceneId) return undefined
      const albumId = text('album')
      // Either an album name or stored scene snapshots make an album. Without a name the scene id
      // serves: `cg-scene-album:gate`.
      const album = albumId !== undefined || gallerySceneSnapshots(params._cgScenes).length > 0
      // May find nothing, as for a `legacy-scene:` id. The entry is still described, with the id
      // as the last choice for its title.
      const scene = findById(scenes, sceneId)
      // The project's scene wins over the layers sent with the call, which may differ from it.
      const pictures = picturePaths(scene?.layers ?? parseLayerSnapshots(params._sceneLayers))
      return {
        kind: 'cg',
        entryId: album ? SCENE_ALBUM_PREFIX + (albumId ?? sceneId) : sceneId,
        title: title ?? albumId ?? text('_sceneName') ?? optionalTrimmedText(scene?.name) ?? sceneId,
        album,
        previewLayers: previewImage ? [previewImage] : pictures,
      }
    }
    case 'add-cg-to-gallery':
    case 'add-single-cg-to-gallery': {
      const image = text('image')
      if (!image) return undefined
      // The single-picture method has no albums, so a given `album` is ignored and the picture's
      // path forms the id.
      const albumId = method === 'add-cg-to-gallery' ? text('album') : undefined
      return {
        kind: 'cg',
        entryId: IMAGE_ALBUM_PREFIX + (albumId ?? image),
        title: title ?? albumId ?? fileTitle(image),
        album: true,
        asset: albumId ? undefined : image,
        previewLayers: [image],
      }
    }
    case 'add-music-to-gallery': {
      const audio = text('audio')
      if (!audio) return undefined
      return {
        kind: 'music',
        entryId: audio,
        title: title ?? fileTitle(audio),
        album: false,
        asset: audio,
        previewLayers: [],
      }
    }
    case 'add-fragment-to-gallery': {
      const fragmentId = text('fragment')
      if (!fragmentId) return undefined
      const chapterId = text('chapterId')
      // Without a chapter id, the first chapter that holds the fragment is taken, disabled ones
      // included.
      const chapter = chapterId
        ? findById(chapters, chapterId)
        : chapters.find(({ fragments }) => findById(fragments, fragmentId))
      const name = findById(chapter?.fragments ?? [], fragmentId)?.name
      const cover = text('cover')
      // A chapter id that matches no chapter is still used: `gone:x`. With no chapter at all the
      // id becomes `current:x`.
      return {
        kind: 'fragment',
        entryId: fragmentEntryId(chapter?.id ?? chapterId, fragmentId),
        title: title ?? optionalTrimmedText(name) ?? fragmentId,
        album: false,
        previewLayers: cover ? [cover] : [],
      }
    }
  }
}

function findById<Item extends { id: string }>(items: readonly Item[], id: string | undefined): Item | undefined {
  return items.find((item) => item.id === id)
}

/**
 * Keeps the layer order. Particle layers and layers without a path give an empty list, which
 * `flatMap` removes.
 */
function picturePaths(layers: unknown): string[] {
  if (!Array.isArray(layers)) return []
  return layers.flatMap((layer) =>
    isRecord(layer) && layer.kind !== 'particle' ? (optionalTrimmedText(layer.assetPath) ?? []) : [],
  )
}

/** The entries that one gallery of the interface can show. */
export function collectBindingEntries(
  { kind, sharedSource, slotSource }: GalleryComponent,
  { records, unreadableSources }: GallerySourcesState,
  catalogEntries: readonly GalleryOrderEntry[],
): GalleryOrderEntry[] {
  // The shared source goes before the slot's, and that order decides which of two entries with the
  // same id is kept.
  const entries = [sharedSource, slotSource].flatMap((source) => {
    if (!source || unreadableSources.includes(source)) return []
    // The default sources are answered from the story, so their records are not read.
    if (isDefaultSource(kind, source)) return catalogEntries.filter((entry) => entry.kind === kind)
    // A plain lookup would also find inherited members, for instance for a source named
    // `constructor`.
    const ofSource = Object.hasOwn(records, source) ? records[source] : undefined
    return (ofSource ?? []).flatMap((record) => describeRecord(kind, source, record) ?? [])
  })
  const seen = new Set<string>()
  // `add` returns the set, which is truthy, so the first entry with an id passes the filter and is
  // remembered in one step.
  return entries.filter(({ entryId }) => !seen.has(entryId) && seen.add(entryId))
}

export function isDefaultSource(kind: GalleryKind, source: string | undefined): boolean {
  return Object.values(defaultGallerySources(kind)).some((known) => known === source)
}

function describeRecord(kind: GalleryKind, dataSource: string, record: unknown): GalleryOrderEntry | undefined {
  if (!isRecord(record)) return undefined
  const entryId = optionalTrimmedText(record.entryId)
  if (!entryId) return undefined
  const images = Array.isArray(record.images) ? record.images : []
  // The first usable of the four fields wins.
  const cover = [record.coverImage, record.cover, record.image, images[0]].map(optionalTrimmedText).find(Boolean)
  const layers = Array.isArray(record.layers) ? record.layers : gallerySceneSnapshots(record.scenes)[0]?.layers
  // An id `cg-album:a.png` with the cover `a.png` is named after that picture, so the picture
  // becomes its asset. For an album named `sea` the two differ and the asset stays undefined.
  const isNamedAfterAsset =
    (kind === 'music' && record.audioUri === entryId) || (kind === 'cg' && entryId === `${IMAGE_ALBUM_PREFIX}${cover}`)
  // The source name stands in for the chapter, which lets the editor's search find the entry by
  // it. A layers array takes precedence over the cover, even when it yields no pictures.
  return {
    kind,
    entryId,
    title: optionalTrimmedText(record.title) ?? entryId,
    album: entryId.startsWith(IMAGE_ALBUM_PREFIX) || entryId.startsWith(SCENE_ALBUM_PREFIX),
    asset: isNamedAfterAsset ? (kind === 'music' ? entryId : cover) : undefined,
    previewLayers: layers ? picturePaths(layers) : [cover ?? []].flat(),
    sources: [{ chapter: dataSource, fragment: '', block: entryId, automatic: false, dataSource }],
  }
}
