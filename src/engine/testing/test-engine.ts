/*
 * Constructs the real engine application with a fake for each of its parts, so that a test
 * replaces only those it is about. The caller's `parts` are spread over the defaults and win. The
 * ticker, scripting and assets fakes are returned along with the engine, which lets a test drive
 * the same objects that the engine uses.
 */
import { onTestFinished } from 'vitest'
import { type EngineOptions, QEVEngineApplication } from '../application/engine/engine-application'
import type { EngineFactories } from '../application/engine/engine-parts'
import type { CurtainLayerApi } from '../types/effects'
import type { SceneLayerApi } from '../types/render'
import { fake } from './fakes/fake'
import { FakeAssets } from './fakes/fake-assets'
import { FakeScripting } from './fakes/fake-scripting'
import { ManualTicker } from './fakes/manual-ticker'

/**
 * `timeSource` is left out of the options, so a rig cannot be given a clock of its own.
 */
export interface TestEngineOptions extends Partial<Omit<EngineOptions, 'timeSource'>> {
  /** The real classes under test, or `fake({ … })` with the members that a test needs. All other parts do nothing. */
  parts?: Partial<EngineFactories>
  /** Takes the teardown in place of the test's end, for a rig that several tests share. */
  onFinished?: (tearDown: () => void) => void
}

/**
 * One shared array, so repeated snapshots are the same object. A subscriber that compares
 * snapshots by identity then sees no change and does not update again.
 */
const NO_MASKS = [] as const

/**
 * The subscriptions return a function because callers expect one for unsubscribing. Each layer's
 * factory call makes a separate fake.
 */
const fakeLayer = () =>
  fake<SceneLayerApi & CurtainLayerApi>({
    getSpriteList: () => [],
    onSpritesChanged: () => () => {},
    onPresented: () => () => {},
  })

/**
 * The real engine over fakes, destroyed when the test ends. `await engine.initSubSystems()` initialises its parts.
 * Its clocks follow `performance.now()`, so `vi.useFakeTimers()` puts them in the test's hands.
 */
export function createTestEngine({ parts, config, onFinished = onTestFinished, ...options }: TestEngineOptions = {}) {
  // These are made outside the factories so that they can be returned. If `parts` replaces the
  // matching system, the returned fake is no longer the one in use.
  const ticker = new ManualTicker()
  const scripting = new FakeScripting()
  const assets = new FakeAssets()
  const engine = new QEVEngineApplication(
    {
      holderSelector: 'body',
      config: { title: 'Test', gameId: 'test', assets_server: '/assets/', ...config },
      ...options,
    },
    {
      renderTicker: () => ticker,
      // Never reports a hold, and the release it hands out is asynchronous.
      presentationHold: () => fake({ isHeld: () => false, hold: () => async () => {} }),
      UI: fakeLayer,
      Widgets: fakeLayer,
      OverlayCharacter: fakeLayer,
      NormalCharacter: fakeLayer,
      Scene: fakeLayer,
      Curtain: fakeLayer,
      DataStoreSystem: () => fake(),
      EngineDebugSystem: () => fake({ addPanelBuilder: () => () => {} }),
      ConfigSystem: () => fake(),
      DeviceInputSystem: () => fake(),
      AssetsServerSystem: () => assets.api,
      ScriptingSystem: () => scripting.api,
      SceneSystem: () => fake(),
      CurtainSystem: () => fake(),
      EffectSystem: () => fake(),
      WidgetSystem: () => fake(),
      CharacterSystem: () => fake(),
      DialogueSystem: () => fake(),
      SoundSystem: () => fake(),
      VariableSystem: () => fake(),
      AnimationSystem: () =>
        fake({
          hasHeldMotions: false,
          settleAnimations: async () => {},
        }),
      UISystem: () => fake(),
      ParagraphSystem: () => fake(),
      FilterSystem: () => fake(),
      ArchiveSystem: () => fake(),
      PanCameraSystem: () => fake(),
      CustomSlotSystem: () => fake(),
      // The history is an empty list, so code that maps over it works without the real system.
      HistorySystem: () => fake({ getHistoryData: () => [] }),
      ContentReadSystem: () => fake(),
      GallerySystem: () => fake(),
      MaskSystem: () => fake(),
      StageDirector: () => fake({ camera: fake() }),
      StageMaskSystem: () => fake({ subscribeOverlay: () => () => {}, getOverlaySnapshot: () => NO_MASKS }),
      stageRender: () => fake(),
      lensEffects: () => fake(),
      uiLens: () => fake(),
      gameView: () => fake({ mount: async () => ({}) }),
      systemSlotHost: () => fake(),
      floatingTexts: () => fake(),
      realCamera: () => fake(),
      stageBreath: () => fake(),
      ...parts,
    },
  )
  onFinished(() => {
    // A test may destroy the engine itself, and the check keeps the teardown from doing it a
    // second time.
    if (!engine.isDestroyed()) engine.destroy()
  })
  return { engine, ticker, scripting, assets }
}
