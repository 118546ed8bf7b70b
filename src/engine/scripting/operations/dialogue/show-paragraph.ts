import { isFiniteNumber } from '@engine/base/numbers'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { LocalizationRef } from '@engine/types/localization'
import { OPType } from '@engine/types/operation'
import type { ParagraphShowData } from '@engine/types/paragraph'
import { resolveRuntimeLocalizedText } from '@engine/ui/text/localized-text'
import { resolveDialogueVariableText } from '@engine/ui/text/variable-references'
import { logFailure } from '../failures'
import { ContentNodeBase } from './content-node'
import { markRead, skipsUnreadText, wasReadBefore } from './read-marks'
import { readVariable } from './resolve-line'

interface OPShowParagraph_NodeData extends ParagraphShowData {
  /** By paragraph index. */
  localizations?: (LocalizationRef | undefined)[]
}

/** A page of paragraphs that appear one after the other. */
export class OPShowParagraph extends ContentNodeBase<OPShowParagraph_NodeData> {
  constructor(data: OPShowParagraph_NodeData) {
    super(OPType.OP_ShowParagraph, data)
  }

  async run(engine: QEVEngine, animated = true): Promise<void> {
    const startAtIndex = this.takeStartAtIndex()
    await this.present(engine, animated, startAtIndex === undefined ? {} : { startAtIndex })
  }

  /** Shows a timed group as it stands once it has reached this paragraph. */
  async runImmediatelyAtParagraph(engine: QEVEngine, index: number): Promise<void> {
    const groupId = this.data.groupId ?? ''
    const startAtIndex = Number.isFinite(index) ? Math.max(0, Math.trunc(index)) : 0
    await this.present(engine, false, { timed: true, groupId, startAtIndex })
    const paragraphs = engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem)
    if (paragraphs.hasTimedParagraphGroup(groupId)) {
      await paragraphs.advanceTimedParagraph(groupId, startAtIndex, 'instant')
    }
  }

  /** The page is over by then, but the line before it must not come back. */
  override runImmediately(engine: QEVEngine): Promise<void> {
    this.takeStartAtIndex()
    const page = this.createResolvedParagraphData(engine)
    const uuid = this.generateParagraphContentUUID(page)
    const isReadBefore = wasReadBefore(engine, uuid)
    const entries = page.texts.map((text) => ({ uuid, text, isReadBefore }))
    this.history.enter(engine, entries)
    return engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).destroyDialogue(false)
  }

  /** In skip mode the page itself hurries through its paragraphs. */
  override isSkippable(): boolean {
    return false
  }

  override shouldBreakSkipMode(engine: QEVEngine): boolean {
    if (skipsUnreadText(engine)) return false
    return !wasReadBefore(engine, this.generateParagraphContentUUID(this.createResolvedParagraphData(engine)))
  }

  generateParagraphContentUUID({ texts }: ParagraphShowData = this.data): string {
    return this.contentIdOf({ kind: 'page', text: texts.join(''), source: '' })
  }

  private async present(engine: QEVEngine, animated: boolean, overrides: Partial<ParagraphShowData>): Promise<void> {
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    // A box with a motion of its own leaves before the page comes; the plain one fades out beneath it.
    const exitSignal = dialogue.controller.isCustomDialogueMotionEnabled()
      ? engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
      : undefined
    if (exitSignal?.aborted) return

    const historyPlace = this.history.keptPlace
    const page = { ...this.createResolvedParagraphData(engine), historyPlace, ...overrides }
    engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).switchToParagraphChannel()
    if (exitSignal) {
      await dialogue.destroyDialogue(animated).catch((error: unknown) => {
        if (!exitSignal.aborted) throw error
      })
      if (exitSignal.aborted) return
    } else {
      void logFailure('[OPShowParagraph] 关闭对话框失败:', () => dialogue.destroyDialogue(animated))
    }

    const contentId = this.generateParagraphContentUUID(page)
    markRead(engine, contentId)
    await engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).paragraph(page, contentId)
  }

  /** A request to begin inside the page, from a preview or a loaded save, holds for one run only. */
  private takeStartAtIndex(): number | undefined {
    const { startAtIndex } = this.data
    delete this.data.startAtIndex
    return isFiniteNumber(startAtIndex) ? startAtIndex : undefined
  }

  private createResolvedParagraphData(engine: QEVEngine): OPShowParagraph_NodeData {
    const { texts, localizations } = this.data
    const resolve = (text: string, index: number) =>
      resolveDialogueVariableText(resolveRuntimeLocalizedText(engine, text, localizations?.[index]), (name) =>
        readVariable(engine, name),
      )
    return { ...this.data, texts: texts.map(resolve) }
  }
}
