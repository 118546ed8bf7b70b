import { type EngineOptions, QEVEngineApplication } from './application/engine/engine-application'
import type { EngineFactories } from './application/engine/engine-parts'
import { QEVCurtainLayer } from './application/render/curtain-layer'
import { QEVCharacterLayer, UILayer, WidgetsLayer } from './application/render/plain-layers'
import { createPresentationHold } from './application/render/presentation-hold'
import { RenderTickerCoordinator } from './application/render/render-ticker'
import { QEVSceneLayer } from './application/render/scene-layer'
import { placeholder } from './base/placeholder'
import type { QEVEngine } from './types/engine'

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
  DataStoreSystem: () => placeholder('DataStoreSystem'),
  EngineDebugSystem: () => placeholder('EngineDebugSystem'),
  ConfigSystem: () => placeholder('ConfigSystem'),
  DeviceInputSystem: () => placeholder('DeviceInputSystem'),
  AssetsServerSystem: () => placeholder('AssetsServerSystem'),
  ScriptingSystem: () => placeholder('ScriptingSystem'),
  SceneSystem: () => placeholder('SceneSystem'),
  CurtainSystem: () => placeholder('CurtainSystem'),
  EffectSystem: () => placeholder('EffectSystem'),
  WidgetSystem: () => placeholder('WidgetSystem'),
  CharacterSystem: () => placeholder('CharacterSystem'),
  DialogueSystem: () => placeholder('DialogueSystem'),
  SoundSystem: () => placeholder('SoundSystem'),
  VariableSystem: () => placeholder('VariableSystem'),
  AnimationSystem: () => placeholder('AnimationSystem'),
  UISystem: () => placeholder('UISystem'),
  ParagraphSystem: () => placeholder('ParagraphSystem'),
  FilterSystem: () => placeholder('FilterSystem'),
  ArchiveSystem: () => placeholder('ArchiveSystem'),
  PanCameraSystem: () => placeholder('PanCameraSystem'),
  CustomSlotSystem: () => placeholder('CustomSlotSystem'),
  HistorySystem: () => placeholder('HistorySystem'),
  ContentReadSystem: () => placeholder('ContentReadSystem'),
  GallerySystem: () => placeholder('GallerySystem'),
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
