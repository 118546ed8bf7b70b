import { presentMembers, unlessEmpty } from '@engine/content/members'
import { anyText, optionalText } from '@engine/content/optional-fields'
import { DIALOGUE_BOX_OBJECT_KEY, PARAGRAPH_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { readOneOf, readText } from '@engine/content/read'
import type { BlockConverter } from '@engine/types/chapter'
import { PARAGRAPH_READ_MODES } from '@engine/types/paragraph'
import { isDialogueRevealEffect } from '@engine/ui/text/reveal-options'
import { OPSwitchDialogueStyle } from '../../operations/style-switch/switch-dialogue-style'
import { OPSwitchParagraphStyle } from '../../operations/style-switch/switch-paragraph-style'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import { claims, takesNoTime } from '../performance/part'
import { nonNegativeOrUndefined, readTextFlag } from './read-props'

const convertSwitchDialogueStyle: BlockConverter = ({ props = {} }, context) => {
  const source = readOneOf(props.source, ['system', 'extension', 'preset', 'user'], '')
  const targetId = propAsText(props.targetId)
  const extensionId = optionalText(props.extensionId)
  const overrides = presentMembers({
    textSpeed: nonNegativeOrUndefined(props.textSpeed),
    charFadeIn: nonNegativeOrUndefined(props.charFadeIn),
    waitForIconDelay: nonNegativeOrUndefined(props.waitForIconDelay),
    showWaitForIcon: readTextFlag(props.showWaitForIcon),
  })
  const namesStyle = source && targetId && (source !== 'extension' || extensionId)
  if (!namesStyle && !unlessEmpty(overrides)) return undefined
  return new OPSwitchDialogueStyle(presentMembers({ source, targetId, extensionId, ...overrides }), context?.dataSource)
}

const convertSwitchParagraphStyle: BlockConverter = ({ props = {} }, context) => {
  const source = readOneOf(props.source, ['preset', 'user', 'extension'], '')
  const targetId = readText(props.targetId)
  const overrides = presentMembers({
    textSpeed: nonNegativeOrUndefined(props.textSpeed),
    charFadeIn: nonNegativeOrUndefined(props.charFadeIn),
    revealEffect: isDialogueRevealEffect(props.revealEffect) ? props.revealEffect : undefined,
    revealDistance: nonNegativeOrUndefined(props.revealDistance),
    revealScale: nonNegativeOrUndefined(props.revealScale),
    revealRotation: nonNegativeOrUndefined(props.revealRotation),
    revealBlur: nonNegativeOrUndefined(props.revealBlur),
    readMode: readOneOf(props.readMode, PARAGRAPH_READ_MODES, undefined),
    historyLimit: nonNegativeOrUndefined(props.historyLimit),
  })
  if (!(source && targetId) && !unlessEmpty(overrides)) return undefined
  const data = presentMembers({ source, targetId, extensionId: anyText(props.extensionId), ...overrides })
  return new OPSwitchParagraphStyle(data, context?.dataSource)
}

export const switchDialogueStyle: BlockType = {
  convert: convertSwitchDialogueStyle,
  performance: {
    inSegment: 'allowed',
    inLoop: 'text',
    lane: 'style',
    timing: takesNoTime,
    objectKeys: claims(DIALOGUE_BOX_OBJECT_KEY),
  },
}

export const switchParagraphStyle: BlockType = {
  convert: convertSwitchParagraphStyle,
  performance: { ...switchDialogueStyle.performance, objectKeys: claims(PARAGRAPH_OBJECT_KEY) },
}
