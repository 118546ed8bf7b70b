import { optionalText } from '@engine/content/optional-fields'
import { forkPerformanceCarry } from '@engine/content/performance/carry'
import { readBooleanProp, readText, readTrimmed } from '@engine/content/read'
import type { BlockCompiler, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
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

/** Nothing for a condition whose arms are all empty. */
export function buildControlFlowStructureNode(request: ControlFlowRequest, compile: BlockCompiler): OPNode | undefined {
  return request.structure.kind === 'choice' ? buildChoiceNode(request, compile) : buildConditionNode(request, compile)
}

function buildChoiceNode(request: ControlFlowRequest, compile: BlockCompiler): OPNode {
  const { blocks, structure, context, sourceFragmentId } = request
  const { startIndex, startBlockId } = structure
  const choices = enabledArms(structure).map((arm): BranchChoice => {
    const props = blocks[arm.markerIndex]?.props ?? {}
    const text = readText(props.text)
    return {
      text,
      nodes: compileArm(request, arm, compile),
      isDefault: readBooleanProp(props.isDefault) || undefined,
      isVisible: compileChoiceVisibleIf(optionalText(props.visibleIf), `choice:${startBlockId || 'choice'}:${text}`),
      localization: createLocalizationRef({ id: arm.markerBlockId }, 'text', context),
    }
  })

  const authoredId = readTrimmed(blocks[startIndex]?.props?.branchId, startBlockId)
  const node = new OPBranch({ id: authoredId || `choice:${sourceFragmentId || 'fragment'}:${startIndex}`, choices })
  setOpBlockSource(node, sourceFragmentId, startBlockId || undefined)
  return node
}

/** Each else-if becomes the one operation of the false arm before it. */
function buildConditionNode(request: ControlFlowRequest, compile: BlockCompiler): OPNode | undefined {
  const { blocks, structure, sourceFragmentId } = request
  const bodies: { arm: ControlFlowArm; nodes: OPNode[] }[] = []
  for (const arm of enabledArms(structure)) {
    bodies.push({ arm, nodes: compileArm(request, arm, compile) })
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
function compileArm({ blocks, context }: ControlFlowRequest, arm: ControlFlowArm, compile: BlockCompiler): OPNode[] {
  const armContext = context && { ...context, performanceCarry: forkPerformanceCarry(context.performanceCarry) }
  return compile(blocks.slice(arm.bodyStart, arm.bodyEnd), armContext).opNodes
}
