import type { RealCameraControllerApi, StageBreathApi } from '@engine/types/camera'
import type { FloatingTextsApi } from '@engine/types/effects'
import type { QEVEngine, RenderLayersByKey, SubSystemsByName } from '@engine/types/engine'
import type { PresentationHoldApi, RenderTickerApi } from '@engine/types/render'
import type { LensEffectsApi, StageRenderApi, UILensApi } from '@engine/types/stage'
import type { SystemSlotHostApi } from '@engine/types/system-slots'

/** The game view as the engine handles it. */
export interface GameViewMount {
  /** Replaces what the holder shows. Settles when the view has rendered and the layers have their canvases. */
  mount(holder: HTMLElement): Promise<{ uiLensGroup?: HTMLElement }>
  unmount(): void
}

/** Everything an engine is made of. */
interface EngineParts extends SubSystemsByName, RenderLayersByKey {
  renderTicker: RenderTickerApi
  presentationHold: PresentationHoldApi
  stageRender: StageRenderApi
  lensEffects: LensEffectsApi
  uiLens: UILensApi
  gameView: GameViewMount
  systemSlotHost: SystemSlotHostApi
  floatingTexts: FloatingTextsApi
  realCamera: RealCameraControllerApi
  stageBreath: StageBreathApi
}

type PartKey = keyof EngineParts

/** The parts are created in the order of this record's keys. */
export type EngineFactories = { [Key in PartKey]: (engine: QEVEngine) => EngineParts[Key] }

export const MADE_ON_FIRST_USE: readonly PartKey[] = ['systemSlotHost', 'floatingTexts', 'realCamera', 'stageBreath']

/** The data store leads because several others read their records through it while they initialise. */
export const INITIALIZE_ORDER = [
  'DataStoreSystem',
  'CustomSlotSystem',
  'SoundSystem',
  'ContentReadSystem',
  'AssetsServerSystem',
  'ScriptingSystem',
  'DialogueSystem',
  'SceneSystem',
  'CurtainSystem',
  'EffectSystem',
  'WidgetSystem',
  'CharacterSystem',
  'VariableSystem',
  'AnimationSystem',
  'UISystem',
  'ParagraphSystem',
  'ArchiveSystem',
  'ConfigSystem',
  'PanCameraSystem',
  'HistorySystem',
  'GallerySystem',
  'MaskSystem',
  'StageMaskSystem',
  'FilterSystem',
  'DeviceInputSystem',
  'stageRender',
  'lensEffects',
  'uiLens',
] as const satisfies readonly PartKey[]

/** Each with the name under which its failure is logged. */
export const DESTROY_ORDER = [
  ['EngineDebugSystem', 'debugSystem'],
  ['AssetsServerSystem', 'assetsSystem'],
  ['ScriptingSystem', 'scriptingSystem'],
  ['DeviceInputSystem', 'deviceInputSystem'],
  ['DialogueSystem', 'dialogueSystem'],
  ['SceneSystem', 'sceneSystem'],
  ['CurtainSystem', 'curtainSystem'],
  ['WidgetSystem', 'widgetSystem'],
  ['CharacterSystem', 'characterSystem'],
  ['SoundSystem', 'soundSystem'],
  ['VariableSystem', 'variableSystem'],
  ['AnimationSystem', 'animationSystem'],
  ['UISystem', 'uiSystem'],
  ['ParagraphSystem', 'paragraphSystem'],
  ['ArchiveSystem', 'archiveSystem'],
  ['ConfigSystem', 'configSystem'],
  ['PanCameraSystem', 'panCameraSystem'],
  ['CustomSlotSystem', 'customSlotSystem'],
  ['HistorySystem', 'historySystem'],
  ['ContentReadSystem', 'contentReadSystem'],
  ['GallerySystem', 'gallerySystem'],
  ['MaskSystem', 'loadingMaskSystem'],
  ['FilterSystem', 'filterSystem'],
  ['EffectSystem', 'effectSystem'],
  ['DataStoreSystem', 'datastoreSystem'],
  ['stageRender', 'stageRenderSubsystem'],
  ['lensEffects', 'lensEffectSubsystem'],
  ['uiLens', 'uiLensEffectSubsystem'],
  ['StageMaskSystem', 'stageMaskSystem'],
] as const satisfies readonly (readonly [PartKey, string])[]

/** Makes each part once, when it is first asked for. */
export class PartRegistry {
  private readonly made: Partial<EngineParts> = {}

  constructor(
    private readonly engine: QEVEngine,
    private readonly factories: EngineFactories,
  ) {}

  get<Key extends PartKey>(key: Key): EngineParts[Key] {
    const part = this.peek(key) ?? this.factories[key](this.engine)
    this.made[key] = part
    return part
  }

  peek<Key extends PartKey>(key: Key): EngineParts[Key] | undefined {
    return this.made[key]
  }
}
