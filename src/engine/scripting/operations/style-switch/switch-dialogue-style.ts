import { placeholder } from '@engine/base/placeholder'
import type { SwitchDialogueStyleData } from '@engine/types/operation-data'
import type { ManifestDataSource } from '@engine/types/project'
import { OPNodeBase } from '../node-base'

const styles = placeholder<{ apply(data: SwitchDialogueStyleData, source?: ManifestDataSource): void }>(
  'DialogueStyleSwitch',
)

export class OPSwitchDialogueStyle extends OPNodeBase<SwitchDialogueStyleData> {
  /** Truly private, so that the project is never serialised with the node. */
  readonly #dataSource: ManifestDataSource | undefined

  constructor(data: SwitchDialogueStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchDialogueStyle', data)
    this.#dataSource = dataSource
  }

  run(): void {
    styles.apply(this.data, this.#dataSource)
  }
}
