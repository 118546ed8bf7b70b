/*
 * Ties the shared switching logic to the dialogue box. A node finds its engine's one
 * `StyleSwitches`, which prepares the style and hands it to the dialogue system, at once in live
 * play or at the commit of a seek.
 */
import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { prepareDialogueStyle, type SwitchDialogueStyleData } from './prepare-dialogue-style'
import { StyleSwitches, StyleSwitchNode } from './style-switches'

const dialogueOf = (engine: QEVEngine) => engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)

const dialogueStylesOf = perEngine(
  (engine: QEVEngine) =>
    new StyleSwitches(engine, {
      transactionKey: 'studio:dialogue-style',
      overrideKeys: ['textSpeed', 'charFadeIn', 'waitForIconDelay', 'showWaitForIcon'],
      prepare: prepareDialogueStyle,
      apply: (engine, change, passedAt) => dialogueOf(engine).applyStyleSwitch(change, passedAt),
      // Read when a replay passes the switch and handed back as `passedAt` at the commit. Live
      // switches, and results made of values alone, carry none.
      getRevision: (engine) => dialogueOf(engine).getCharacterStyleRevision(),
    }),
)

export class OPSwitchDialogueStyle extends StyleSwitchNode<SwitchDialogueStyleData> {
  constructor(data: SwitchDialogueStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchDialogueStyle', data, dataSource)
  }

  protected switchesOf(engine: QEVEngine) {
    return dialogueStylesOf(engine)
  }
}
