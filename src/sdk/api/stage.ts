import type { UnknownRecord } from '@engine/base/records'
import type { CharacterThemeColor } from '@engine/types/character-record'
import type { QEVSoundType } from '@engine/types/kinds'
import type { SceneDefinition } from '@engine/types/project-meta'
import type { GallerySceneOptions } from '@engine/types/visual-ui-runtime'
import type { CharacterPlacementAPI } from './placement'

/** The project's scenes. */
export interface SceneAPI {
  /** Returns copies of all scenes. */
  list(): SceneDefinition[]
  /** Returns a copy of the scene, or null. */
  get(sceneId: string): SceneDefinition | null
  /** Shows the scene in place of all others, and resolves when the transition has ended. */
  change(sceneId: string): Promise<void>
  /** Does nothing. */
  show(scene: unknown): void
  /** Does nothing. */
  hide(scene: unknown): void
  /** Does nothing. */
  destroy(scene: unknown): void
  /** Does nothing. */
  destroyAll(): void
}

export interface SDKCharacterInfo {
  id: string
  name: string | undefined
  /** The address of the first expression's picture. */
  avatarUri: string | undefined
  /** One for each expression; `id` and `name` are both its name. */
  portraits: { id: string; uri: string; name: string }[]
  /** The character's attribute values. */
  customFields: UnknownRecord
  themeColor: CharacterThemeColor | undefined
}

/** The project's characters. */
export interface CharacterAPI extends CharacterPlacementAPI {
  /** Returns the first character with this id or name, or null. */
  get(idOrName: string): SDKCharacterInfo | null
  /** Returns all characters. */
  list(): SDKCharacterInfo[]
  /** A React hook over `get`. */
  useCharacter(idOrName: string): SDKCharacterInfo | null
  /** A React hook over `list`. */
  useAll(): SDKCharacterInfo[]
  /** Does nothing. */
  show(character: unknown, options?: unknown): void
  /** Does nothing. */
  change(character: unknown, options?: unknown): void
  /** Does nothing. */
  hide(character: unknown): void
}

export interface SoundOptions {
  /** "SE" by default. */
  channel?: QEVSoundType
  /** The id by which to stop, pause and resume the sound. Its address by default. */
  id?: string
  loop?: boolean
  /** From 0 to 1. */
  volume?: number
  /** Milliseconds of fading in. */
  fadeDuration?: number
}

export interface SoundAPI {
  /** Plays a project asset or an address. Resolves when the sound starts, or at once if its file has yet to load. */
  play(uri: string, options?: SoundOptions): Promise<void>
  /** Stops the sounds of this id, on every channel. */
  stop(id: string): Promise<void>
  /** Pauses the sounds of this id. */
  pause(id: string): Promise<void>
  /** Lets a paused sound go on, and plays a stopped one from its beginning. */
  resume(id: string): Promise<void>
}

export interface CurtainFadeOptions {
  /** Milliseconds. */
  duration?: number
  color?: string
}

/** The full-screen curtain. Each call resolves when its fade has ended. */
export interface CurtainAPI {
  /** Opens the curtain: the picture fades in. */
  fadeIn(options?: CurtainFadeOptions): Promise<void>
  /** Closes the curtain: the picture fades out. */
  fadeOut(options?: CurtainFadeOptions): Promise<void>
  /** The same as `fadeOut`. */
  show(options?: CurtainFadeOptions): Promise<void>
  /** The same as `fadeIn`. */
  hide(options?: CurtainFadeOptions): Promise<void>
}

/** To move the camera, call a fragment with a camera block. */
export interface CameraAPI {
  /** Does nothing. */
  pan(options?: unknown): void
  /** Does nothing. */
  shake(options?: unknown): void
  /** Does nothing. */
  reset(options?: unknown): void
}

export interface AssetAPI {
  /** Returns the address of a project asset. */
  resolve(path: string): { url: string }
}

export interface SceneRenderAPI {
  /** Draws scene layers into an element, apart from the stage. Call `dispose` when the picture is no longer needed. */
  mount(container: HTMLElement, layers: readonly unknown[], options?: GallerySceneOptions): Promise<{ dispose(): void }>
}
