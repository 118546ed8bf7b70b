/*
 * The logger through which the variable code reports its warnings.
 */
import { createLogger } from '@engine/base/log'

export const log = createLogger('[变量系统]')
