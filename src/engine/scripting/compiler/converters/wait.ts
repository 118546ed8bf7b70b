import type { BlockConverter } from '@engine/types/chapter'
import { OPWait } from '../../operations/flow/wait'
import type { BlockType } from '../block-type'
import { refusedInSegments } from '../performance/part'
import { readLeadingDecimal } from './read-props'

const DEFAULT_WAIT_MS = 1000

/** Existing stories are timed with the text "0" as the default wait, and with only a real `true` waiting for input. */
const convertWait: BlockConverter = ({ props: { duration, waitForInput } = {} }) =>
  new OPWait({
    time: typeof duration === 'number' ? duration : readLeadingDecimal(duration) || DEFAULT_WAIT_MS,
    waitForInput: waitForInput === true,
  })

export const wait: BlockType = {
  convert: convertWait,
  performance: refusedInSegments(({ props }) => (props?.waitForInput === true ? 'player-action' : 'wait')),
}
