import { placeholder } from '@engine/base/placeholder'
import type { SwitchParagraphStyleData } from '@engine/types/operation-data'
import type { ManifestDataSource } from '@engine/types/project'
import { OPNodeBase } from '../node-base'

const styles = placeholder<{ apply(data: SwitchParagraphStyleData, source?: ManifestDataSource): void }>(
  'ParagraphStyleSwitch',
)

export class OPSwitchParagraphStyle extends OPNodeBase<SwitchParagraphStyleData> {
  /** Truly private, so that the project is never serialised with the node. */
  readonly #dataSource: ManifestDataSource | undefined

  constructor(data: SwitchParagraphStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchParagraphStyle', data)
    this.#dataSource = dataSource
  }

  run(): void {
    styles.apply(this.data, this.#dataSource)
  }
}
