import { createLogger } from '@engine/base/log'
import { DEBUG_DECISION_PROVIDER_KEY, type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  type BranchChoice,
  type BranchNode,
  type ControlOutcome,
  DECISION_WAIT,
  type OPBranchData,
  type OPNodeStack,
  OPType,
} from '@engine/types/operation'
import { resolveRuntimeLocalizedText } from '@engine/ui/text/localized-text'
import { resolveDialogueVariableText } from '@engine/ui/text/variable-references'
import { OPBranchWaitForDecisionError } from '../../runtime/errors'
import { OPNodeBase } from '../node-base'
import { askForChoice, type OfferedChoice } from './ask-for-choice'

const log = createLogger('[OPBranch]')

const UNDECIDED = -1

interface ChoiceEntry {
  choice: BranchChoice
  /** In the full option list, hidden options included. */
  index: number
}

/** A choice of the player. Live it always asks; a replay takes what the history remembers, else the default. */
export class OPBranch extends OPNodeBase<OPBranchData> implements BranchNode {
  readonly controlKind = 'branch'

  constructor(data: OPBranchData) {
    super(OPType.OP_Branch, data)
    if (data.choices.length === 0) throw new Error('OPBranch: choices is empty')
  }

  async run(engine: QEVEngine): Promise<ControlOutcome> {
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const signal = scripting.getRunOverSignal()
    if (signal.aborted) return null
    const { id, internal } = this.data
    const taken = await askForChoice(engine, id, this.offer(engine), signal)
    if (!taken || signal.aborted) return null

    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    history.addHistoryData({ text: taken.choice.text, isChoice: true })
    history.recordBranchChoice(id, taken.index)
    scripting.recordDecision(id, taken.index)
    scripting.notifyBranchChoiceSelected(id, taken.index, internal)
    this.data.onChoiceSelected?.(id, taken.choice, taken.index)
    return this.arm(taken.index)
  }

  override async runImmediately(engine: QEVEngine): Promise<ControlOutcome> {
    const { id, choices } = this.data
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const recalled = scripting.recallDecision(id)
    if (typeof recalled === 'number' && choices[recalled]) return this.replayAnswer(engine, recalled)

    const remembered = this.rememberedIndex(engine)
    if (choices[remembered]) {
      scripting.recordDecision(id, remembered)
      return this.replayAnswer(engine, remembered)
    }
    if (remembered !== UNDECIDED) {
      log.warn(`history choice ${remembered} 越界(branch ${id} 选项数 ${choices.length}),按未决策处理`)
    }

    const index = this.askDecisionProvider(engine) ?? this.defaultIndex(engine)
    engine.getSubSystem(QEVEngineSubSystem.HistorySystem).recordBranchChoice(id, index)
    scripting.recordDecision(id, index)
    return this.arm(index)
  }

  /** Older saves lack the index; their history has it. */
  async runImmediatelyForArchivedFrame(engine: QEVEngine, savedIndex: number | undefined): Promise<ControlOutcome> {
    if (savedIndex === undefined && !this.isChoiceMade(engine)) return this.runImmediately(engine)
    const index = savedIndex ?? this.rememberedIndex(engine)
    const arm = this.replayAnswer(engine, index)
    if (!arm) throw new Error(`Archived choice ${index} is unavailable for branch ${this.data.id}`)
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    if (scripting.recallDecision(this.data.id) === undefined) scripting.recordDecision(this.data.id, index)
    return arm
  }

  isChoiceMade(engine: QEVEngine): boolean {
    return this.rememberedIndex(engine) !== UNDECIDED
  }

  /** Never empty: a choice must leave the player a way on. */
  getVisibleChoiceEntries(engine: QEVEngine): ChoiceEntry[] {
    const entries = this.data.choices.map((choice, index) => ({ choice, index }))
    const visible = entries.filter((entry) => isVisible(engine, entry))
    if (visible.length > 0) return visible
    log.warn(`branch ${this.data.id} 没有可见选项,回退展示全部选项以避免流程卡死`)
    return entries
  }

  override isSkippable(): boolean {
    return false
  }

  override shouldBreakSkipMode(): boolean {
    return true
  }

  override shouldBreakAutoMode(): boolean {
    return true
  }

  private offer(engine: QEVEngine): OfferedChoice[] {
    const { id, isItemValid } = this.data
    return this.getVisibleChoiceEntries(engine).map(({ choice: authored, index }, position) => {
      const choice = { ...authored, text: shownText(engine, authored) }
      return { choice, index, enabled: !isItemValid || Boolean(isItemValid(id, choice, position)) }
    })
  }

  /** The history lists the answer as it did when the player gave it. */
  private replayAnswer(engine: QEVEngine, index: number): OPNodeStack | undefined {
    const choice = this.data.choices[index]
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    if (choice) history.addHistoryData({ text: shownText(engine, choice), isChoice: true })
    return this.arm(index)
  }

  /** Returns undefined for a number that names no option. */
  private arm(branchChoiceIndex: number): OPNodeStack | undefined {
    const choice = this.data.choices[branchChoiceIndex]
    return choice && { id: this.data.id, type: 'branch', branchChoiceIndex, nodes: choice.nodes, cursorIndex: 0 }
  }

  private rememberedIndex(engine: QEVEngine): number {
    return engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHisotryChoiceData(this.data.id)
  }

  private defaultIndex(engine: QEVEngine): number {
    const visible = this.getVisibleChoiceEntries(engine)
    return (visible.find(({ choice }) => choice.isDefault) ?? visible[0])?.index ?? 0
  }

  /** A host that drives playback may name any option, a hidden one too, or have the replay stop here. */
  private askDecisionProvider(engine: QEVEngine): number | undefined {
    const { id, choices } = this.data
    const texts = choices.map(({ text }) => text)
    try {
      const answer = engine.getExtension(DEBUG_DECISION_PROVIDER_KEY)?.(id, texts)
      if (answer === DECISION_WAIT) throw new OPBranchWaitForDecisionError(id)
      return typeof answer === 'number' && choices[answer] ? answer : undefined
    } catch (error) {
      if (error instanceof OPBranchWaitForDecisionError) throw error
      log.warn('decision provider 抛错,fallback', error)
      return undefined
    }
  }
}

function shownText(engine: QEVEngine, { text, localization }: BranchChoice): string {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const translated = resolveRuntimeLocalizedText(engine, text, localization)
  return resolveDialogueVariableText(translated, (name) => variables.getValue(name))
}

function isVisible(engine: QEVEngine, { choice, index }: ChoiceEntry): boolean {
  try {
    return !choice.isVisible || choice.isVisible(engine)
  } catch (error) {
    log.warn(`choice visibleIf 求值失败,已隐藏选项 ${index}`, error)
    return false
  }
}
