/*
 * Compiles the two blocks that run other fragments of the chapter, both into an OPIf. The fragment
 * is looked up through the compile context and expanded into nodes, which become an arm of the
 * condition. Both converters are generators: they delegate to expandFragment with yield*, so
 * whatever drives them also drives the expansion.
 */
import { createLogger } from '@engine/base/log'
import { readText } from '@engine/content/read'
import type { BlockConverter } from '@engine/types/chapter'
import { compileCondition } from '../../expressions/conditions/condition-closure'
import { OPIf } from '../../operations/control/if'
import type { BlockType } from '../block-type'
import { expandFragment, findFragment } from '../fragment-expansion'
import { refusedInSegments } from '../performance/part'

const log = createLogger()

/** The fragment plays in place, as the one arm of a condition that always holds. */
const convertCallFragment: BlockConverter = function* ({ id = '', props = {} }, context) {
  const fragmentId = readText(props.fragmentId)
  const fragment = findFragment(context, fragmentId)
  if (!fragment) {
    // An id that was never filled in stays silent; a warning comes just for one that names no
    // fragment of the chapter.
    if (fragmentId) log.warn(`[convertCallFragment] fragmentId ${fragmentId} 在当前 chapter 中不存在,运行时将无动作`)
    return undefined
  }
  const nodes = yield* expandFragment(fragment, `callFragment:${id}`, context)
  // When the expansion yields no node list, that empty result is passed on and no OPIf is built.
  return nodes && new OPIf({ id: id || `call-${fragmentId}`, condition: () => true, trueStatment: nodes })
}

const convertIf: BlockConverter = function* ({ id = '', props = {} }, context) {
  const thenId = readText(props.thenFragmentId)
  const thenFragment = findFragment(context, thenId)
  if (!thenFragment) {
    if (thenId) log.warn(`[convertIf] thenFragmentId ${thenId} 在当前 chapter 中不存在,运行时将无动作`)
    else if (props.expression)
      log.warn(`[convertIf] block ${id} 配置了 expression 但未指定 thenFragmentId,运行时将无动作`)
    return undefined
  }
  // An expansion without nodes becomes an empty arm, since the condition must still be able to
  // choose the false one.
  const trueStatment = (yield* expandFragment(thenFragment, `if:${id}:then`, context)) ?? []

  const elseId = readText(props.elseFragmentId)
  const elseFragment = findFragment(context, elseId)
  if (elseId && !elseFragment) {
    log.warn(`[convertIf] elseFragmentId ${elseId} 在当前 chapter 中不存在,假分支将走 fallthrough`)
  }
  // Block b1 labels its arms if:b1:then and if:b1:else, which keeps them apart even when both name
  // the same fragment. Without an else fragment this stays undefined and the OPIf has no false
  // arm.
  const falseStatment = elseFragment && (yield* expandFragment(elseFragment, `if:${id}:else`, context))
  return new OPIf({ id: id || `if-${thenId}`, ...compileCondition(props), trueStatment, falseStatment })
}

export const callFragment: BlockType = {
  convert: convertCallFragment,
  needsOneOf: ['fragmentId'],
  performance: refusedInSegments('flow'),
}

export const ifBlock: BlockType = {
  convert: convertIf,
  holdsCondition: true,
  performance: refusedInSegments('flow'),
}
