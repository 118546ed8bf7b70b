/*
 * Three loggers under one prefix, with failures and successes marked apart.
 */
import { createLogger } from '@engine/base/log'

export const LOG_PREFIX = '[资源服务系统]'

export const log = createLogger(LOG_PREFIX)
export const failureLog = createLogger(`❌ ${LOG_PREFIX}`)
export const successLog = createLogger(`✅ ${LOG_PREFIX}`)
