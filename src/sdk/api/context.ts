import type { QEVEngine } from '@engine/types/engine'
import type { ArchiveAPI } from './archive'
import type { DatabaseAPI } from './database'
import type { DialogueAPI } from './dialogue'
import type { FlowAPI, PerformanceAPI, VariablesAPI } from './flow'
import type { InputAPI } from './input'
import type { NativeAPI } from './native'
import type { ConfigAPI, GameAPI, HistoryAPI } from './player'
import type { ExtensionResourceAPI } from './resources'
import type { SystemAPI, UIAPI, VisualUIAPI } from './screens'
import type { SettingsAPI } from './settings'
import type { AssetAPI, CameraAPI, CharacterAPI, CurtainAPI, SceneAPI, SceneRenderAPI, SoundAPI } from './stage'
import type { SteamAPI } from './steam'
import type { StoryAPI } from './story'

export type SDKEventName =
  | 'dialogue:changed'
  | 'runtime:started'
  | 'variable:changed'
  | 'archive:changed'
  | 'config:changed'
  | 'history:changed'
  | 'fragment:entered'
  | 'fragment:exited'

/**
 * An extension's way to the game. `ui`, `settings`, `native`, `database`, `extensionResource` and `input` are made for
 * the extension; every other member is one object for the whole game. Members named `use…` are React hooks unless
 * they say otherwise.
 */
export interface EngineSDKContext {
  /** Calls fragments, and tells whether the run is still current. */
  flow: FlowAPI
  /** Tells whether a performance segment is playing. */
  performance: PerformanceAPI
  /** Reads the chapters as authored. */
  story: StoryAPI
  /** Reads and writes game variables. */
  variables: VariablesAPI
  /** Saves, loads and lists saves. */
  archive: ArchiveAPI
  /** Reads and adds to the history of lines. */
  history: HistoryAPI
  /** The player's preferences, such as volumes and text speed. */
  config: ConfigAPI
  /** Opens and closes screens written as classes. */
  ui: UIAPI
  /** Opens screen documents and changes their elements. */
  visualUI: VisualUIAPI
  /** The game's title, its window, and leaving it. */
  game: GameAPI
  /** Opens system screens, such as save or settings. */
  system: SystemAPI
  /** Lists scenes and changes to one. */
  scene: SceneAPI
  /** Lists characters and finds them on the stage. */
  character: CharacterAPI
  /** The current line, its style, and skip and auto mode. */
  dialogue: DialogueAPI
  /** Plays music and sounds. */
  sound: SoundAPI
  /** Covers and uncovers the stage. */
  curtain: CurtainAPI
  /** Has no effect in the player. */
  camera: CameraAPI
  /** Finds the addresses of the project's assets. */
  asset: AssetAPI
  /** Finds the extension's own files. */
  extensionResource: ExtensionResourceAPI
  /** The project's tables that the manifest declares. */
  database: DatabaseAPI
  /** Built-in modules of the desktop shell. */
  native: NativeAPI
  /** Achievements, statistics and the overlay of Steam. */
  steam: SteamAPI
  /** Draws a scene outside the stage. */
  sceneRender: SceneRenderAPI
  /** What the game's author set for this extension. */
  settings: SettingsAPI
  /** Shortcuts and input actions. */
  input: InputAPI
  /** Calls the listener at each event, until the game ends. Returns the remover. */
  subscribe(event: SDKEventName | (string & {}), listener: () => void): () => void
  /** Returns the running engine. It serves as a key for state of one game; its members may change without notice. */
  getHost(): { application: QEVEngine; mode: 'engine' }
}
