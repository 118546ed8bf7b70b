import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { OPNodeBase } from '../node-base'
import { prepareDialogueStyle, type SwitchDialogueStyleData } from './prepare-dialogue-style'
import { StyleOrigin, StyleSwitches } from './style-switches'

const dialogueOf = (engine: QEVEngine) => engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)

const dialogueStylesOf = perEngine(
  (engine: QEVEngine) =>
    new StyleSwitches(engine, {
      transactionKey: 'studio:dialogue-style',
      overrideKeys: ['textSpeed', 'charFadeIn', 'waitForIconDelay', 'showWaitForIcon'],
      prepare: prepareDialogueStyle,
      apply: (engine, change, passedAt) => dialogueOf(engine).applyStyleSwitch(change, passedAt),
      getRevision: (engine) => dialogueOf(engine).getCharacterStyleRevision(),
    }),
)

export class OPSwitchDialogueStyle extends OPNodeBase<SwitchDialogueStyleData> {
  /** Truly private, so that the project is never serialised with the node. */
  readonly #dataSource: ManifestDataSource | undefined

  constructor(data: SwitchDialogueStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchDialogueStyle', data)
    this.#dataSource = dataSource
  }

  run(engine: QEVEngine): Promise<void> {
    return dialogueStylesOf(engine).apply(this.data, this.origin)
  }

  override async runImmediately(engine: QEVEngine): Promise<void> {
    if (!dialogueStylesOf(engine).record(this.data, this.origin)) await this.run(engine)
  }

  private get origin(): StyleOrigin {
    return new StyleOrigin(this.#dataSource, this.blockSource)
  }
}
