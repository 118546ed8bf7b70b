/*
 * Ties the engine to its concrete classes. The table maps the name of each part to a function that
 * builds it, and createEngine hands the table to a new QEVEngineApplication. Since the entries are
 * functions, defining the table builds no part, and each engine can get parts of its own. Most
 * functions take the engine that will own the part, and a few parts need collaborators, which are
 * put together here too. Another table of the same type can be passed to the application instead,
 * as the browser tests do to replace single parts.
 */
import { QEVAnimationSystem } from '@engine/stage/animation/animation-system'
import { QEVCharacterSystem } from '@engine/stage/character/character-system'
import { QEVCurtainLayer } from '@engine/stage/curtain/curtain-layer'
import { QEVCurtainSystem } from '@engine/stage/curtain/curtain-system'
import { StageBreathController } from '@engine/stage/direction/breath/stage-breath-controller'
import { QEVPanCameraSystem } from '@engine/stage/direction/pan/pan-camera-system'
import { StageRenderSubsystem } from '@engine/stage/direction/projection/stage-render-subsystem'
import { RealCameraController } from '@engine/stage/direction/real-camera/real-camera-controller'
import { StageDirector } from '@engine/stage/direction/stage-director'
import { QEVEffectSystem } from '@engine/stage/effect/effect-system'
import { QEVFilterSystem } from '@engine/stage/filter/filter-system'
import { createLensEffects, createUILens } from '@engine/stage/lens/create-lenses'
import { StageMaskSystem } from '@engine/stage/mask/stage-mask-system'
import { QEVSceneSystem } from '@engine/stage/scene/scene-system'
import { QEVArchiveSystem } from './application/archive/archive-system'
import { QEVAssetsServerSystem } from './application/assets/assets-server-system'
import { QEVContentReadSystem } from './application/content-read/content-read-system'
import { QEVDataStoreSystem } from './application/datastore/datastore-system'
import { QEVEngineDebugSystem } from './application/debug/debug-system'
import { type EngineOptions, QEVEngineApplication } from './application/engine/engine-application'
import type { EngineFactories } from './application/engine/engine-parts'
import { QEVGallerySystem } from './application/gallery/gallery-system'
import { QEVHistorySystem } from './application/history/history-system'
import { ApplicationEnv } from './application/host/application-env'
import { QEVDeviceInputSystem } from './application/input/device-input-system'
import { QEVCharacterLayer, UILayer, WidgetsLayer } from './application/render/plain-layers'
import { createPresentationHold } from './application/render/presentation-hold'
import { RenderTickerCoordinator } from './application/render/render-ticker'
import { QEVSceneLayer } from './application/render/scene-layer'
import { QEVConfigSystem } from './application/settings/config-system'
import { createHowlerLibrary } from './application/sound/library/howler-library'
import { QEVSoundSystem } from './application/sound/sound-system'
import { SaveThumbnails } from './application/thumbnail/save-thumbnails'
import { QEVVariableSystem } from './application/variable/variable-system'
import { QEVDialogueSystem } from './components/dialogue-box/dialogue-system'
import { EngineMaskSystem } from './components/engine-mask/engine-mask-system'
import { FloatingTexts } from './components/floating-text/floating-texts'
import { GameView } from './components/game-view/game-view'
import { QEVParagraphSystem } from './components/paragraph/paragraph-system'
import { QEVCustomSlotSystem } from './components/slots/custom-slot-system'
import { QEVUISystem } from './components/ui/ui-system'
import { QEVWidgetSystem } from './components/widget/widget-system'
import { InternalSystemSlotHost } from './extension-host/slots/internal-system-slot-host'
import { ResourcePreloader } from './scripting/preload/resource-preloader'
import { snapshotArchiveForRestore } from './scripting/runtime/restore/archive-snapshot'
import { QEVScriptingSystem } from './scripting/runtime/scripting-system'
import type { QEVEngine } from './types/engine'

/** What the real engine is made of, in the order of creation. Only this file knows the classes. */
export const ENGINE_FACTORIES: EngineFactories = {
  // Takes no engine, so this part knows nothing of its owner when it is built.
  renderTicker: () => new RenderTickerCoordinator(),
  presentationHold: createPresentationHold,
  // The layers come before the systems. String keys keep the order in which they are written, so
  // moving an entry changes the order that a walk over the table sees.
  UI: (engine) => new UILayer(engine),
  Widgets: (engine) => new WidgetsLayer(engine),
  // Overlay and normal characters get separate instances of one class. The constructor is not told
  // which of the two it builds, so the difference lies in the key alone.
  OverlayCharacter: (engine) => new QEVCharacterLayer(engine),
  NormalCharacter: (engine) => new QEVCharacterLayer(engine),
  Scene: (engine) => new QEVSceneLayer(engine),
  Curtain: (engine) => new QEVCurtainLayer(engine),
  DataStoreSystem: (engine) => new QEVDataStoreSystem(engine),
  EngineDebugSystem: (engine) => new QEVEngineDebugSystem(engine),
  ConfigSystem: (engine) => new QEVConfigSystem(engine),
  DeviceInputSystem: (engine) => new QEVDeviceInputSystem(engine),
  AssetsServerSystem: (engine) => new QEVAssetsServerSystem(engine),
  // The second argument is a function because a preloader needs a state that does not exist yet at
  // this point. Each call builds a new preloader for the state it is given.
  ScriptingSystem: (engine) => new QEVScriptingSystem(engine, (state) => new ResourcePreloader(state)),
  SceneSystem: (engine) => new QEVSceneSystem(engine),
  CurtainSystem: (engine) => new QEVCurtainSystem(engine),
  EffectSystem: (engine) => new QEVEffectSystem(engine),
  WidgetSystem: (engine) => new QEVWidgetSystem(engine),
  CharacterSystem: (engine) => new QEVCharacterSystem(engine),
  DialogueSystem: (engine) => new QEVDialogueSystem(engine),
  // The library is created inside the function, so each sound system gets the result of its own
  // call and none is made when this module loads.
  SoundSystem: (engine) => new QEVSoundSystem(engine, createHowlerLibrary()),
  VariableSystem: (engine) => new QEVVariableSystem(engine),
  AnimationSystem: (engine) => new QEVAnimationSystem(engine),
  UISystem: (engine) => new QEVUISystem(engine),
  ParagraphSystem: (engine) => new QEVParagraphSystem(engine),
  FilterSystem: (engine) => new QEVFilterSystem(engine),
  // The thumbnails are built together with the archive system, while snapshotArchiveForRestore is
  // handed over uncalled. isDesktopShell is worked out once, at creation, so the engine must
  // already know by then whether it is a preview. In the desktop shell a game gives true and a
  // preview false; outside the shell both give false.
  ArchiveSystem: (engine) =>
    new QEVArchiveSystem(engine, {
      thumbnails: new SaveThumbnails(engine),
      snapshotArchiveForRestore,
      // A preview saves nothing and is given no files.
      isDesktopShell: ApplicationEnv.isDesktopShell() && !engine.isPreviewEngine,
    }),
  PanCameraSystem: (engine) => new QEVPanCameraSystem(engine),
  CustomSlotSystem: (engine) => new QEVCustomSlotSystem(engine),
  HistorySystem: (engine) => new QEVHistorySystem(engine),
  ContentReadSystem: (engine) => new QEVContentReadSystem(engine),
  GallerySystem: (engine) => new QEVGallerySystem(engine),
  MaskSystem: (engine) => new EngineMaskSystem(engine),
  // Built without the engine, unlike the entries around it.
  StageDirector: () => new StageDirector(),
  StageMaskSystem: (engine) => new StageMaskSystem(engine),
  stageRender: (engine) => new StageRenderSubsystem(engine),
  lensEffects: createLensEffects,
  uiLens: createUILens,
  // The view is used through mount and unmount: an object with just these two methods fits the
  // type, which lets a test wrap the real view.
  gameView: (engine) => new GameView(engine),
  systemSlotHost: (engine) => new InternalSystemSlotHost(engine),
  floatingTexts: (engine) => new FloatingTexts(engine),
  realCamera: (engine) => new RealCameraController(engine),
  // A new part needs an entry in this table and a matching key in EngineFactories, since the
  // table's type checks both ways: a missing required key and an unknown one are errors.
  stageBreath: (engine) => new StageBreathController(engine),
}

/**
 * Each call builds a separate engine. The return type is the QEVEngine interface, so callers do
 * not depend on the application class. Wait for whenReady before running a script; it rejects if
 * the engine is destroyed while it initialises.
 */
export function createEngine(options: EngineOptions): QEVEngine {
  return new QEVEngineApplication(options, ENGINE_FACTORIES)
}
