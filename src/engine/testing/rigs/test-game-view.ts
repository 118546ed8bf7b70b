/*
 * Sets up a page element, builds a test engine whose view, UI, widgets, masks and input are the
 * real classes, and waits until it is ready. The caller gets the engine rig together with the
 * view's root element and the UI system.
 */
import { QEVDeviceInputSystem } from '@engine/application/input/device-input-system'
import { EngineMaskSystem } from '@engine/components/engine-mask/engine-mask-system'
import { GameView } from '@engine/components/game-view/game-view'
import { QEVUISystem } from '@engine/components/ui/ui-system'
import { QEVWidgetSystem } from '@engine/components/widget/widget-system'
import type { DialogueControllerApi, DialogueSystemApi } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { onTestFinished } from 'vitest'
import { fake } from '../fakes/fake'
import { createTestEngine, type TestEngineOptions } from '../test-engine'

/** A test engine with the real game view mounted in the page, real input, and render layers that draw nothing. */
export async function mountTestGameView({ parts, config, ...options }: TestEngineOptions = {}) {
  const holder = document.body.appendChild(document.createElement('div'))
  holder.className = 'test-holder'
  // Vitest runs these callbacks in reverse order. Registered before the engine's default teardown,
  // this one runs after it, so the engine is destroyed while its holder is still in the page.
  onTestFinished(() => holder.remove())
  const test = createTestEngine({
    holderSelector: '.test-holder',
    config: { title: 'Test', assets_server: '/assets/', width: 384, height: 216, ...config },
    parts: {
      gameView: (engine) => new GameView(engine),
      UISystem: (engine) => new QEVUISystem(engine),
      WidgetSystem: (engine) => new QEVWidgetSystem(engine),
      MaskSystem: (engine) => new EngineMaskSystem(engine),
      DeviceInputSystem: (engine) => new QEVDeviceInputSystem(engine),
      // The dialogue stays a fake that reports no line.
      DialogueSystem: () =>
        fake<DialogueSystemApi>({ controller: fake<DialogueControllerApi>({ hasDialogueLine: () => false }) }),
      ...parts,
    },
    ...options,
  })
  // The root element is read only after this wait.
  await test.engine.whenReady()
  const root = test.engine.getRootContainerElement()
  return { ...test, root, ui: test.engine.getSubSystem(QEVEngineSubSystem.UISystem) }
}
