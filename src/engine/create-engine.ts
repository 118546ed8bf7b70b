import { QEVContentReadSystem } from './application/content-read/content-read-system'
import { type EngineOptions, QEVEngineApplication } from './application/engine/engine-application'
import type { EngineFactories } from './application/engine/engine-parts'
import { QEVGallerySystem } from './application/gallery/gallery-system'
import { QEVHistorySystem } from './application/history/history-system'
import { QEVCurtainLayer } from './application/render/curtain-layer'
import { QEVCharacterLayer, UILayer, WidgetsLayer } from './application/render/plain-layers'
import { createPresentationHold } from './application/render/presentation-hold'
import { RenderTickerCoordinator } from './application/render/render-ticker'
import { QEVSceneLayer } from './application/render/scene-layer'
import { QEVVariableSystem } from './application/variable/variable-system'
import { placeholder } from './base/placeholder'
import { QEVScriptingSystem } from './scripting/runtime/scripting-system'
import type { DataStoreSystemApi } from './types/datastore'
import type { QEVEngine } from './types/engine'
import type { ScriptingSystemApi } from './types/scripting'

/** What the real engine is made of, in the order of creation. Only this file knows the classes. */
export const ENGINE_FACTORIES: EngineFactories = {
  renderTicker: () => new RenderTickerCoordinator(),
  presentationHold: createPresentationHold,
  UI: (engine) => new UILayer(engine),
  Widgets: (engine) => new WidgetsLayer(engine),
  OverlayCharacter: (engine) => new QEVCharacterLayer(engine),
  NormalCharacter: (engine) => new QEVCharacterLayer(engine),
  Scene: (engine) => new QEVSceneLayer(engine),
  Curtain: (engine) => new QEVCurtainLayer(engine),
  DataStoreSystem: () =>
    placeholder<DataStoreSystemApi>('DataStoreSystem', { getAll: async () => [], put: async () => {} }),
  EngineDebugSystem: () => placeholder('EngineDebugSystem'),
  ConfigSystem: () => placeholder('ConfigSystem'),
  DeviceInputSystem: () => placeholder('DeviceInputSystem'),
  AssetsServerSystem: () => placeholder('AssetsServerSystem'),
  ScriptingSystem: (engine) => placeholder<ScriptingSystemApi>('ScriptingSystem', new QEVScriptingSystem(engine)),
  SceneSystem: () => placeholder('SceneSystem'),
  CurtainSystem: () => placeholder('CurtainSystem'),
  EffectSystem: () => placeholder('EffectSystem'),
  WidgetSystem: () => placeholder('WidgetSystem'),
  CharacterSystem: () => placeholder('CharacterSystem'),
  DialogueSystem: () => placeholder('DialogueSystem'),
  SoundSystem: () => placeholder('SoundSystem'),
  VariableSystem: (engine) => new QEVVariableSystem(engine),
  AnimationSystem: () => placeholder('AnimationSystem'),
  UISystem: () => placeholder('UISystem'),
  ParagraphSystem: () => placeholder('ParagraphSystem'),
  FilterSystem: () => placeholder('FilterSystem'),
  ArchiveSystem: () => placeholder('ArchiveSystem'),
  PanCameraSystem: () => placeholder('PanCameraSystem'),
  CustomSlotSystem: () => placeholder('CustomSlotSystem'),
  HistorySystem: (engine) => new QEVHistorySystem(engine),
  ContentReadSystem: (engine) => new QEVContentReadSystem(engine),
  GallerySystem: (engine) => new QEVGallerySystem(engine),
  MaskSystem: () => placeholder('MaskSystem'),
  StageDirector: () => placeholder('StageDirector'),
  StageMaskSystem: () => placeholder('StageMaskSystem'),
  stageRender: () => placeholder('stageRender'),
  lensEffects: () => placeholder('lensEffects'),
  uiLens: () => placeholder('uiLens'),
  gameView: () => placeholder('gameView'),
  systemSlotHost: () => placeholder('systemSlotHost'),
  realCamera: () => placeholder('realCamera'),
  stageBreath: () => placeholder('stageBreath'),
}

export function createEngine(options: EngineOptions): QEVEngine {
  return new QEVEngineApplication(options, ENGINE_FACTORIES)
}
