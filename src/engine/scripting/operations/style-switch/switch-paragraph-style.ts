import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { OPNodeBase } from '../node-base'
import { prepareParagraphStyle, type SwitchParagraphStyleData } from './prepare-paragraph-style'
import { StyleOrigin, StyleSwitches } from './style-switches'

const REVEAL_KEYS = ['revealEffect', 'revealDistance', 'revealScale', 'revealRotation', 'revealBlur'] as const

const paragraphStylesOf = perEngine(
  (engine: QEVEngine) =>
    new StyleSwitches(engine, {
      transactionKey: 'studio:paragraph-style',
      overrideKeys: ['textSpeed', 'charFadeIn', ...REVEAL_KEYS, 'readMode', 'historyLimit'],
      prepare: prepareParagraphStyle,
      apply: (engine, change) => engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).applyStyleSwitch(change),
    }),
)

export class OPSwitchParagraphStyle extends OPNodeBase<SwitchParagraphStyleData> {
  /** Truly private, so that the project is never serialised with the node. */
  readonly #dataSource: ManifestDataSource | undefined

  constructor(data: SwitchParagraphStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchParagraphStyle', data)
    this.#dataSource = dataSource
  }

  run(engine: QEVEngine): Promise<void> {
    return paragraphStylesOf(engine).apply(this.data, this.origin)
  }

  override async runImmediately(engine: QEVEngine): Promise<void> {
    if (!paragraphStylesOf(engine).record(this.data, this.origin)) await this.run(engine)
  }

  private get origin(): StyleOrigin {
    return new StyleOrigin(this.#dataSource, this.blockSource)
  }
}
