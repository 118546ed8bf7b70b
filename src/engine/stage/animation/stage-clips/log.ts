import { createLogger } from '@engine/base/log'

export const log = createLogger('[StageAnimation]')
