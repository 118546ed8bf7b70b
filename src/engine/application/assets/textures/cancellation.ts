import { LOG_PREFIX } from '../log'

/** A load that ended because nobody wants its texture any more. Not worth a warning. */
export class TextureLoadCancellation extends Error {
  constructor(reason = '纹理加载已取消') {
    super(`${LOG_PREFIX} ${reason}`)
  }
}

export function isTextureLoadCancellation(error: unknown): boolean {
  return error instanceof TextureLoadCancellation
}
