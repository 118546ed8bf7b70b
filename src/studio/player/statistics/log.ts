import { createLogger } from '@engine/base/log'

/** Statistics never disturb the game, so they speak only at debug level. */
export const log = createLogger('[game-stats]')
