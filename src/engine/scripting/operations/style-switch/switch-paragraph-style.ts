/*
 * Ties the shared switching logic to the paragraph page, with one `StyleSwitches` per engine for
 * live play and seeks alike.
 */
import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { prepareParagraphStyle, type SwitchParagraphStyleData } from './prepare-paragraph-style'
import { StyleSwitches, StyleSwitchNode } from './style-switches'

/**
 * `as const` keeps the literal names, so that `overrideKeys` can be checked against the members of
 * the data.
 */
const REVEAL_KEYS = ['revealEffect', 'revealDistance', 'revealScale', 'revealRotation', 'revealBlur'] as const

const paragraphStylesOf = perEngine(
  (engine: QEVEngine) =>
    new StyleSwitches(engine, {
      transactionKey: 'studio:paragraph-style',
      overrideKeys: ['textSpeed', 'charFadeIn', ...REVEAL_KEYS, 'readMode', 'historyLimit'],
      prepare: prepareParagraphStyle,
      // This kind has no `getRevision`, so `passedAt` would be undefined even after a seek and is
      // not taken here.
      apply: (engine, change) => engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).applyStyleSwitch(change),
    }),
)

export class OPSwitchParagraphStyle extends StyleSwitchNode<SwitchParagraphStyleData> {
  constructor(data: SwitchParagraphStyleData, dataSource?: ManifestDataSource) {
    super('OP_SwitchParagraphStyle', data, dataSource)
  }

  protected switchesOf(engine: QEVEngine) {
    return paragraphStylesOf(engine)
  }
}
