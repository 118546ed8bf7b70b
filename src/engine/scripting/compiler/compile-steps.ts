/*
 * Runs compiles written as generators, which pause at each nested list and go on with its result.
 * One driver keeps the paused callers in an array, so deep nesting does not use up the call stack;
 * the other passes each request to a given compiler.
 */
import type { BlockCompiler, ChapterCompileResult, CompileRequest, CompileSteps } from '@engine/types/chapter'

/** Compiles a list and all that it leads to. `begin` starts with one list. */
export function compileInSteps(
  request: CompileRequest,
  begin: (request: CompileRequest) => CompileSteps<ChapterCompileResult>,
): ChapterCompileResult {
  const waiting: CompileSteps<ChapterCompileResult>[] = []
  let current = begin(request)
  let step = current.next()
  for (;;) {
    if (step.done) {
      const caller = waiting.pop()
      if (!caller) return step.value
      current = caller
      step = current.next(step.value)
    } else {
      waiting.push(current)
      current = begin(step.value)
      step = current.next()
    }
  }
}

export function finishSteps<Result>(steps: CompileSteps<Result>, compile: BlockCompiler): Result {
  let step = steps.next()
  while (!step.done) step = steps.next(compile(step.value.blocks, step.value.context))
  return step.value
}

/**
 * Looks for a `next` member, so a converted answer must not have one.
 */
export function isCompileSteps<Converted>(
  answer: Converted | CompileSteps<Converted>,
): answer is CompileSteps<Converted> {
  return typeof answer === 'object' && answer !== null && 'next' in answer
}
