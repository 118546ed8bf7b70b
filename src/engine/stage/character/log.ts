import { createLogger } from '@engine/base/log'

export const log = createLogger('[角色控制器]')

/** For a request that was passed over, or carried out only in part. */
export const cautionLog = createLogger('⚠️ [角色控制器]')

export const seekLog = createLogger('[QEVCharacterSystem]')
