import type { CharacterExpressionData, PreparedCharacterExpression } from '@engine/types/character'
import type { DialogueSpeakerPortrait, PreparedSpeakerPortrait } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { logFailure } from '../failures'

export const EXPRESSION_FAILED = '[OPDialogue] 表情切换失败，已跳过:'
const PORTRAIT_FAILED = '[OPDialogue] 对话头像加载失败，已跳过:'

export interface PortraitChange {
  /** Absent leaves the box as it is, null empties it. */
  portrait?: DialogueSpeakerPortrait | null
  /** With their differentials resolved. */
  expressions: readonly CharacterExpressionData[]
}

/**
 * Loads a box portrait and stage expressions side by side, so that they can all change on one frame. Whatever fails to
 * load is logged and left out. Its holder must `discard` it in the end, committed or not.
 */
export class PreparedChange {
  /** Never rejects. */
  readonly ready: Promise<unknown>
  private portrait: PreparedSpeakerPortrait | undefined
  private readonly expressions: (PreparedCharacterExpression | undefined)[] = []

  constructor(
    private readonly engine: QEVEngine,
    { portrait, expressions }: PortraitChange,
    signal: AbortSignal,
  ) {
    const loadingPortrait =
      portrait !== undefined &&
      logFailure(PORTRAIT_FAILED, async () => {
        this.portrait = await this.box.prepareSpeakerPortrait(portrait, signal)
      })
    const loadingExpressions = expressions.map((change, index) =>
      logFailure(EXPRESSION_FAILED, async () => {
        this.expressions[index] = await this.characters.prepareCharacterExpression(change, signal, true)
      }),
    )
    this.ready = Promise.all([loadingPortrait, ...loadingExpressions])
  }

  /** True when the box now shows the new portrait. */
  commit(): boolean {
    const { portrait, expressions } = this
    const accepted = portrait !== undefined && this.box.commitPreparedSpeakerPortrait(portrait)
    for (const [index, prepared] of expressions.entries()) {
      if (prepared && this.characters.commitCharacterExpression(prepared)) expressions[index] = undefined
    }
    return accepted && portrait.portrait !== null && portrait.decoded
  }

  /** Gives back what was not committed, and what is still loading once it has arrived. */
  discard(): void {
    this.releaseExpressions()
    void this.ready.then(() => this.releaseExpressions())
  }

  private releaseExpressions(): void {
    for (const prepared of this.expressions.splice(0)) {
      if (prepared) this.characters.discardPreparedCharacterExpression(prepared)
    }
  }

  private get box() {
    return this.engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).controller
  }

  private get characters() {
    return this.engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  }
}
