import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'

/** Without a prefix, because these lines begin with a marker of their own. */
export const log = createLogger()

const MEDIA_ERRORS: Record<number, string> = {
  1: 'MEDIA_ERR_ABORTED(用户中断)',
  2: 'MEDIA_ERR_NETWORK(网络错误)',
  3: 'MEDIA_ERR_DECODE(解码失败)',
  4: 'MEDIA_ERR_SRC_NOT_SUPPORTED(源格式不支持或文件路径不可达)',
}

export function describeAudioError(error: unknown): string {
  if (typeof error === 'number') return MEDIA_ERRORS[error] ?? `code=${error}`
  return error ? errorMessage(error) : '未知'
}
