import { createLogger } from '@engine/base/log'

/** Without a prefix: most of the runtime's lines put an emoji before their tag. */
export const log = createLogger()
