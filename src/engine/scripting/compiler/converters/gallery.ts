/*
 * Builds the extension calls that add a shown scene or a played piece of music to the gallery.
 * Both exported functions first check that there is something to record, then gather text
 * parameters and hand them to createGalleryCall, which applies the block's opt-out and its choice
 * of target method. The one shared state is a weak cache of serialized scenes.
 */
import { getOrCreate } from '@engine/base/maps'
import { presentMembers } from '@engine/content/members'
import { optionalTrimmed, readJsonText } from '@engine/content/optional-fields'
import { readText, readTrimmed } from '@engine/content/read'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import { DEFAULT_SHELL_EXTENSION_ID, type ExtensionMethodCall } from '@engine/types/extension'
import type { SceneDefinition } from '@engine/types/project-meta'
import { readDefaultOnFlag } from './read-props'

const DEFAULT_SCENE_GALLERY_METHOD_TARGET = `${DEFAULT_SHELL_EXTENSION_ID}/add-to-gallery`
const DEFAULT_MUSIC_GALLERY_METHOD_TARGET = `${DEFAULT_SHELL_EXTENSION_ID}/add-music-to-gallery`

interface SceneTexts {
  _sceneLayers: string
  _sceneLighting: string | undefined
}

/** A chapter may show one scene many times. */
const textsOfScenes = new WeakMap<SceneDefinition, SceneTexts>()

/**
 * Serializes the layers and lighting once per scene object. The cache goes by object identity, so
 * a scene must not be changed after its first use here; the weak key lets an entry go together
 * with its scene.
 */
const sceneTextsOf = (scene: SceneDefinition): SceneTexts =>
  getOrCreate(textsOfScenes, scene, () => ({
    _sceneLayers: JSON.stringify(scene.layers),
    _sceneLighting: scene.lighting ? JSON.stringify(scene.lighting) : undefined,
  }))

/** The call that unlocks a scene in the gallery once it is shown. */
export function createSceneDisplayMethod(scene: SceneDefinition, props: BlockProps): ExtensionMethodCall | undefined {
  const sceneId = readTrimmed(scene.id)
  // A scene without an id or without layers has nothing to unlock, so its block gets no call.
  if (!sceneId || !scene.layers?.length) return undefined
  return createGalleryCall(props, DEFAULT_SCENE_GALLERY_METHOD_TARGET, {
    scene: sceneId,
    characters: sceneGalleryCharactersText(props.galleryCharacters),
    _sceneName: readTrimmed(scene.name),
    ...sceneTextsOf(scene),
  })
}

/** The call that unlocks a sound block's music in the gallery once it plays. */
export function createMusicPlayMethod(
  props: BlockProps,
  context: ChapterCompileContext | undefined,
): ExtensionMethodCall | undefined {
  const audio = readTrimmed(props.uri)
  if (!audio) return undefined
  return createGalleryCall(props, DEFAULT_MUSIC_GALLERY_METHOD_TARGET, {
    audio,
    title: optionalTrimmed(props.galleryTitle) ?? fileTitle(context?.dataSource?.getAssetOriginalName?.(audio)),
    artist: optionalTrimmed(props.galleryArtist),
    description: optionalTrimmed(props.galleryDescription),
  })
}

function createGalleryCall(
  props: BlockProps,
  defaultTarget: string,
  params: Record<string, string | undefined>,
): ExtensionMethodCall | undefined {
  // The flag counts as on unless the block turns it off, and undefined then means that no call is
  // attached.
  if (!readDefaultOnFlag(props.autoAddToGallery)) return undefined
  return { extensionBlockType: readTrimmed(props.galleryMethodTarget, defaultTarget), params: presentMembers(params) }
}

/** The studio sometimes stores the text once more as JSON. */
function sceneGalleryCharactersText(value: unknown): string | undefined {
  // Text stored twice is unwrapped once. If parsing gives something other than text, such as a
  // list, the stored text itself is the fallback.
  return readTrimmed(value) ? readText(readJsonText(value), readText(value)) : undefined
}

function fileTitle(path: string | undefined): string | undefined {
  // Splits at both kinds of slash, then drops the last extension alone: music\Old Town.v2.ogg
  // becomes Old Town.v2.
  const fileName = readTrimmed(path).split(/[/\\]/).at(-1)
  return optionalTrimmed(fileName?.replace(/\.[^.]*$/, ''))
}
