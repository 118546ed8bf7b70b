/*
 * Creates the one logger that the performance code shares.
 */
import { createLogger } from '@engine/base/log'

export const log = createLogger('[演出段]')
