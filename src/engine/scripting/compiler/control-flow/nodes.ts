import { optionalText } from '@engine/content/optional-fields'
import { forkPerformanceCarry } from '@engine/content/performance/carry'
import { readBooleanProp, readText, readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext, CompileSteps } from '@engine/types/chapter'
import type { BranchChoice, OPNode } from '@engine/types/operation'
import { compileChoiceVisibleIf } from '../../expressions/conditions/choice-visibility'
import { compileCondition } from '../../expressions/conditions/condition-closure'
import { OPBranch } from '../../operations/control/branch'
import { OPIf } from '../../operations/control/if'
import { setOpBlockSource } from '../block'
import { createLocalizationRef } from '../localization'
import type { ControlFlowArm, ControlFlowStructure } from './resolve'

export interface ControlFlowRequest {
  blocks: readonly ChapterBlock[]
  structure: ControlFlowStructure
  context: ChapterCompileContext | undefined
  sourceFragmentId: string | undefined
}

/** Returns undefined for a condition whose arms are all empty. */
export function buildControlFlowStructureNode(request: ControlFlowRequest): CompileSteps<OPNode | undefined> {
  return request.structure.kind === 'choice' ? buildChoiceNode(request) : buildConditionNode(request)
}

function* buildChoiceNode(request: ControlFlowRequest): CompileSteps<OPNode> {
  const { blocks, structure, context, sourceFragmentId } = request
  const { startIndex, startBlockId } = structure
  const choices: BranchChoice[] = []
  for (const arm of enabledArms(structure)) {
    const props = blocks[arm.markerIndex]?.props ?? {}
    const text = readText(props.text)
    choices.push({
      text,
      nodes: yield* compileArm(request, arm),
      isDefault: readBooleanProp(props.isDefault) || undefined,
      isVisible: compileChoiceVisibleIf(optionalText(props.visibleIf), `choice:${startBlockId || 'choice'}:${text}`),
      localization: createLocalizationRef({ id: arm.markerBlockId }, 'text', context),
    })
  }

  const authoredId = readTrimmed(blocks[startIndex]?.props?.branchId, startBlockId)
  const node = new OPBranch({ id: authoredId || `choice:${sourceFragmentId || 'fragment'}:${startIndex}`, choices })
  setOpBlockSource(node, sourceFragmentId, startBlockId || undefined)
  return node
}

/** Each else-if becomes the one operation of the false arm before it. */
function* buildConditionNode(request: ControlFlowRequest): CompileSteps<OPNode | undefined> {
  const { blocks, structure, sourceFragmentId } = request
  const bodies: { arm: ControlFlowArm; nodes: OPNode[] }[] = []
  for (const arm of enabledArms(structure)) {
    bodies.push({ arm, nodes: yield* compileArm(request, arm) })
    if (arm.kind === 'else') break
  }
  if (bodies.every(({ nodes }) => nodes.length === 0)) return undefined

  let otherwise: OPNode[] | undefined
  for (const { arm, nodes } of bodies.reverse()) {
    if (arm.kind === 'else') {
      otherwise = nodes
      continue
    }
    const node = new OPIf({
      id: arm.markerBlockId || `condition:${sourceFragmentId || 'fragment'}:${arm.markerIndex}`,
      ...compileCondition(blocks[arm.markerIndex]?.props),
      trueStatment: nodes,
      falseStatment: otherwise,
    })
    setOpBlockSource(node, sourceFragmentId, arm.markerBlockId || undefined)
    otherwise = [node]
  }
  return otherwise?.[0]
}

export function enabledArms({ arms }: ControlFlowStructure): ControlFlowArm[] {
  return arms.filter((arm) => !arm.disabled)
}

/** Every arm has a carry of its own: what it changes holds neither in the other arms nor after the structure. */
function* compileArm({ blocks, context }: ControlFlowRequest, arm: ControlFlowArm): CompileSteps<OPNode[]> {
  const armContext = context && { ...context, performanceCarry: forkPerformanceCarry(context.performanceCarry) }
  const { opNodes } = yield { blocks: blocks.slice(arm.bodyStart, arm.bodyEnd), context: armContext }
  return opNodes
}
