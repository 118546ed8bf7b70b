/*
 * Compiles a choice block into one OPBranch, each choice carrying its own compiled nodes,
 * visibility condition and localization reference. The options are parsed first and then converted
 * one after another. Converting is a generator because expanding a fragment is one too, and yield*
 * passes its steps up to whoever drives the compile. The same parser serves translatedProps, which
 * keeps the translation keys in step with the compiled choices.
 */
import { createLogger } from '@engine/base/log'
import { optionalFlag, optionalText, readJsonText } from '@engine/content/optional-fields'
import { readId, readList, readRecord, readText } from '@engine/content/read'
import type { BlockConverter, ChapterCompileContext, CompileSteps } from '@engine/types/chapter'
import type { BranchChoice, OPNode } from '@engine/types/operation'
import { compileChoiceVisibleIf } from '../../expressions/conditions/choice-visibility'
import { OPBranch } from '../../operations/control/branch'
import type { BlockType } from '../block-type'
import { expandFragment, findFragment } from '../fragment-expansion'
import { createLocalizationRef } from '../localization'
import { refusedInSegments } from '../performance/part'
import { enforceSingleDefault, normalizeVarOp, type VarOp } from '../props'
import { convertSetver } from './setver'

const log = createLogger('[convertBranch]')

/** An option either plays a fragment or sets variables. */
type BranchOption = { text: string; visibleIf?: string; isDefault?: boolean } & (
  | { mode: 'jump'; fragmentId: string }
  | { mode: 'vars'; varOps: VarOp[] }
)

/** Reads a list of options, or its JSON text. */
function parseBranchChoices(authored: unknown): BranchOption[] {
  const options = readList(readJsonText(authored)).map((entry): BranchOption => {
    const raw = readRecord(entry)
    const shown = {
      text: readText(raw.text),
      visibleIf: optionalText(raw.visibleIf),
      isDefault: optionalFlag(raw.isDefault),
    }
    // Anything other than 'vars' is a jump, so an entry with a missing or unknown mode remains an
    // option and keeps its position in the list.
    return raw.mode === 'vars'
      ? { ...shown, mode: 'vars', varOps: readList(raw.varOps).map(normalizeVarOp) }
      : { ...shown, mode: 'jump', fragmentId: readId(raw.fragmentId) }
  })
  return enforceSingleDefault(options)
}

const convertBranch: BlockConverter = function* (block, context) {
  const { id = '', props = {} } = block
  const options = parseBranchChoices(props.choices)
  if (options.length === 0) return undefined
  const branchId = readText(props.branchId)

  const choices: BranchChoice[] = []
  for (const [position, option] of options.entries()) {
    choices.push({
      text: option.text,
      nodes: yield* convertOption(option, id, context),
      isDefault: option.isDefault,
      isVisible: compileChoiceVisibleIf(option.visibleIf, `branch:${id || branchId || 'branch'}:${option.text}`),
      localization: createLocalizationRef(block, translatedOption(position), context),
    })
  }
  // Takes the first id that is not empty: the authored branchId, then the block's id, then a fixed
  // word.
  return new OPBranch({ id: branchId || id || 'branch', choices })
}

/**
 * Counts from 0, so the second option has the key choice.1.text. Moving an option in the list
 * therefore changes its key.
 */
function translatedOption(position: number): string {
  return `choice.${position}.text`
}

/**
 * For 'vars', each operation is converted as if it were the props of a setver block, and those
 * that give nothing are dropped. A jump expands its fragment under a label such as
 * branch:b1:Leave. An empty fragmentId gives no nodes silently, and an id that is not found is
 * logged too; in both cases the option stays in the branch.
 */
function* convertOption(
  option: BranchOption,
  blockId: string,
  context: ChapterCompileContext | undefined,
): CompileSteps<OPNode[]> {
  if (option.mode === 'vars') return option.varOps.flatMap((varOp) => convertSetver({ props: { ...varOp } }) ?? [])
  const { text, fragmentId } = option
  const fragment = findFragment(context, fragmentId)
  if (fragment) return (yield* expandFragment(fragment, `branch:${blockId}:${text}`, context)) ?? []
  if (fragmentId) log.warn(`选项 "${text}" 绑定的 fragment ${fragmentId} 不存在，运行时将无动作`)
  return []
}

export const branch: BlockType = {
  convert: convertBranch,
  holdsCondition: true,
  translatedProps: ({ choices }) => parseBranchChoices(choices).map((_, position) => translatedOption(position)),
  performance: refusedInSegments('flow'),
}
