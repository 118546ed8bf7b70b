import { createLogger } from '@engine/base/log'

/** Without a prefix of its own, because most lines open with a sign ahead of "[存档系统]". */
export const log = createLogger()
