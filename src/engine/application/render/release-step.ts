import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'

const log = createLogger('[渲染层]')

/** One step of giving a layer's resources back. A failure is logged, and the steps after it still run. */
export function releaseStep(name: string, step: () => void): void {
  attempt(step, (error) => log.warn(`${name}时出错:`, error))
}
