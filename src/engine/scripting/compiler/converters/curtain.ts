import { readOneOf, readText } from '@engine/content/read'
import {
  type CurtainEnvelope,
  DEFAULT_CURTAIN_SIZE,
  isCompositeCurtainProps,
  resolveCurtainEnvelope,
} from '@engine/content/stage/curtain'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { CurtainMode } from '@engine/types/effects'
import { type CurtainOperation, OPCurtain } from '../../operations/effect/curtain'
import { OPWait } from '../../operations/flow/wait'
import { readLeadingInteger } from './read-props'

const DEFAULT_CURTAIN_MS = 1000

export const convertCurtain: BlockConverter = (block) => {
  const parts = convertCompositeCurtainParts(block)
  if (parts) {
    const { close, open, envelope } = parts
    return envelope.hold > 0 ? [close, new OPWait({ time: envelope.hold }), open] : [close, open]
  }
  const { props = {} } = block
  const op = readCurtainOperation(props)
  return op && createCurtain(op, props, readAmount(props.duration, DEFAULT_CURTAIN_MS))
}

export function convertCompositeCurtainParts({
  props = {},
}: ChapterBlock): { close: OPCurtain; open: OPCurtain; envelope: CurtainEnvelope } | undefined {
  if (!isCompositeCurtainProps(props)) return undefined
  const envelope = resolveCurtainEnvelope(props)
  return {
    close: createCurtain('close', props, envelope.fadeIn),
    open: createCurtain('open', props, envelope.fadeOut),
    envelope,
  }
}

export function readCurtainOperation({ op, effect }: BlockProps): CurtainOperation | undefined {
  if (op === 'open' || op === 'close') return op
  if (effect === 'fadeIn') return 'close'
  return effect === 'fadeOut' || op ? 'open' : undefined
}

function createCurtain(op: CurtainOperation, props: BlockProps, duration: number): OPCurtain {
  return new OPCurtain(op, {
    duration,
    color: readText(props.color) || '#000000',
    mode: readOneOf(props.mode, Object.values(CurtainMode), CurtainMode.FullScreen),
    curtain_size: readAmount(props.curtainSize, DEFAULT_CURTAIN_SIZE),
  })
}

/** The number 0 stands for "not set"; only the text "0" is zero. */
function readAmount(value: unknown, fallback: number): number {
  return readLeadingInteger(value || undefined) ?? fallback
}
