import { createLogger } from '@engine/base/log'

/** Without a prefix, because these lines begin with a marker of their own. */
export const log = createLogger()
