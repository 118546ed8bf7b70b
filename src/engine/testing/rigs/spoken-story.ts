/*
 * Plays dialogue nodes through the real dialogue system, so that a test can watch the shown line
 * and the pacing of auto mode. The story game supplies the runtime, and `TextPacer` reads the
 * dialogue controller that this rig attaches to empty page elements. Settings are one mutable
 * object which both the engine's config and the test hold.
 */
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { readDialogue } from '@engine/components/dialogue-box/advance-line'
import { QEVDialogueSystem } from '@engine/components/dialogue-box/dialogue-system'
import { TextPacer } from '@engine/components/reading/text-pacer'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { DEFAULT_PLAYER_SETTINGS } from '@engine/types/settings'
import { onTestFinished } from 'vitest'
import { fake } from '../fakes/fake'
import { createStoryGame } from './story-game'

/** The real runtime, dialogue box and auto mode over bare elements. Needs a page. */
export function createSpokenStory(parts: Partial<EngineFactories>) {
  // This is a copy, so a test can change a setting, and the next read through `getOption` sees it,
  // while the shared defaults stay as they are.
  const settings = { ...DEFAULT_PLAYER_SETTINGS }
  const game = createStoryGame({
    ConfigSystem: () => fake({ getAllSettings: () => settings, getOption: (key) => settings[key] }),
    DeviceInputSystem: () => fake({ onEventChannelChanged: () => () => {} }),
    CustomSlotSystem: ENGINE_FACTORIES.CustomSlotSystem,
    DialogueSystem: ENGINE_FACTORIES.DialogueSystem,
    ...parts,
  })
  const { engine } = game
  void engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).initialize()
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  // `parts` can swap the dialogue system. The check stops such a rig early and narrows the type,
  // which gives access to `controller`.
  if (!(dialogue instanceof QEVDialogueSystem)) throw new Error('The dialogue system was replaced.')

  const add = () => document.body.appendChild(document.createElement('div'))
  // The elements must be attached before the pacer is built on this controller.
  dialogue.controller.attachElements(add(), add(), add(), add(), add())
  const pacer = new TextPacer(readDialogue(dialogue.controller))
  onTestFinished(() => {
    pacer.destroy()
    // This empties the whole body, including anything the test itself added to it.
    document.body.replaceChildren()
  })

  return {
    ...game,
    settings,
    dialogue,
    sound: engine.getSubSystem(QEVEngineSubSystem.SoundSystem),
    shownText: () => dialogue.getCurrentLine()?.text,
    tell: (...lines: OPDialogue_NodeData[]) => void engine.run(lines.map((data) => new OPDialogue(data))),
  }
}
