import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { type LinePresentation, OPDialogue } from './dialogue'

/** A line in the box style that its speaker names, or in the default style when the speaker names none. */
export class OPCharacterDialogue extends OPDialogue {
  /** Truly private, or the whole project would be hashed into the signature of a node that holds this one. */
  readonly #characterDataSource: ManifestDataSource | undefined

  constructor(
    data: OPDialogue_NodeData,
    characterDataSource?: ManifestDataSource,
    synchronizeStageVisibilityOnSkip?: boolean,
  ) {
    super(data, synchronizeStageVisibilityOnSkip)
    this.#characterDataSource = characterDataSource
  }

  protected override async present(engine: QEVEngine, presentation: LinePresentation): Promise<void> {
    const dataSource = this.#characterDataSource
    if (dataSource) {
      const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
      const signal = scripting.getRunSignal()
      const isCurrent = () => !signal.aborted && scripting.getRunSignal() === signal
      if (!isCurrent()) return
      await engine
        .getSubSystem(QEVEngineSubSystem.DialogueSystem)
        .applyCharacterDialogueStyle(dataSource, this.data.characterId, isCurrent)
      if (!isCurrent()) return
    }
    await super.present(engine, presentation)
  }
}
