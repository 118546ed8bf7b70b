import { createLogger } from '@engine/base/log'

export const log = createLogger('[输入系统]')
