/*
 * Runs one named teardown step and turns an error it throws into a logged warning.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'

const log = createLogger('[渲染层]')

export function teardownStep(name: string, step: () => void): void {
  attempt(step, (error) => log.warn(`${name}时出错:`, error))
}
