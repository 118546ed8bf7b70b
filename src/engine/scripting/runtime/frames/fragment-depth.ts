import type { FragmentRef } from '@engine/types/scripting'

/** Far deeper than any story nests; a call cycle gets here within milliseconds. */
export const MAX_RUNTIME_FRAGMENT_DEPTH = 64

const FRAGMENT_CALL_DEPTH_LIMIT_ERROR_CODE = 'FRAGMENT_CALL_DEPTH_LIMIT'

export class FragmentCallSafetyError extends Error {
  override readonly name = 'FragmentCallSafetyError'
  readonly code = FRAGMENT_CALL_DEPTH_LIMIT_ERROR_CODE
  readonly reason = 'depth-limit'
  /** Outermost first, the refused call last. */
  readonly path: FragmentRef[]

  constructor(
    path: readonly FragmentRef[],
    readonly maxDepth: number,
  ) {
    super(
      `片段调用超过 ${maxDepth} 层，可能存在循环调用，已安全停止当前流程。调用路径：${formatFragmentCallPath(path)}` +
        '。请检查插件配置，或改用「循环执行片段」并设置退出条件。',
    )
    this.path = path.map(({ fragmentId, chapterId }) => (chapterId ? { fragmentId, chapterId } : { fragmentId }))
  }
}

function formatFragmentCallPath(path: readonly FragmentRef[]): string {
  return path.map(({ fragmentId, chapterId }) => (chapterId ? `${chapterId}/${fragmentId}` : fragmentId)).join(' → ')
}
