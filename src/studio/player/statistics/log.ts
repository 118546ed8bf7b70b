import { createLogger } from '@engine/base/log'

/** A failure of the statistics is no concern of the player's, so it is logged at debug level only. */
export const log = createLogger('[game-stats]')
