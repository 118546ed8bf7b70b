import { createLogger } from '@engine/base/log'

const log = createLogger('[blocks-to-ops]')

/** The console is the page's, so one notice serves all its engines. */
const reported = new Set<string>()

export function reportUnsupported(blockType: string): void {
  if (reported.has(blockType)) return
  reported.add(blockType)
  log.warn(`此版本的播放器尚不支持 ${blockType} 指令，已跳过`)
}
