import { presentMembers, unlessEmpty } from '@engine/content/members'
import { anyText, optionalText } from '@engine/content/optional-fields'
import { readOneOf, readText } from '@engine/content/read'
import type { BlockConverter } from '@engine/types/chapter'
import { PARAGRAPH_READ_MODES } from '@engine/types/paragraph'
import { isDialogueRevealEffect } from '@engine/ui/text/reveal-options'
import { OPSwitchDialogueStyle } from '../../operations/style-switch/switch-dialogue-style'
import { OPSwitchParagraphStyle } from '../../operations/style-switch/switch-paragraph-style'
import { propAsText } from '../block'
import { nonNegativeOrUndefined, readTextFlag } from './read-props'

export const convertSwitchDialogueStyle: BlockConverter = ({ props = {} }, context) => {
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

export const convertSwitchParagraphStyle: BlockConverter = ({ props = {} }, context) => {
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
