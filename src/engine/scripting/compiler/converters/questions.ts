/*
 * Turns two kinds of block that address the player, a question that stores its answer in a
 * variable and a message box, into the operations that show them. Both converters pass their table
 * of default texts to one shared reader, which lets authored texts win and collects a translation
 * reference per field. The exported block types pair each converter with the names of its
 * translatable props, and both are refused inside performance segments.
 */
import { createLogger } from '@engine/base/log'
import { defaultInputLabel, normalizeInputNumberBounds } from '@engine/content/input-value'
import { optionalTrimmed } from '@engine/content/optional-fields'
import { readLooseNumber, readOneOf, readTrimmed } from '@engine/content/read'
import type { BlockConverter, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { LocalizationRefs } from '@engine/types/localization'
import { OPInputBox } from '../../operations/state/input-box'
import { OPSystemMessage } from '../../operations/state/system-message'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import { createLocalizationRef } from '../localization'
import { refusedInSegments } from '../performance/part'

const log = createLogger('[blocks-to-ops]')

const INPUT_TEXTS = {
  title: '请输入',
  description: '',
  placeholder: '请输入…',
  confirmText: '确认',
  requiredText: '请填写后再继续',
  trueText: '是',
  falseText: '否',
}

const MESSAGE_TEXTS = {
  alert: { title: '提示', message: '', confirmText: '知道了' },
  confirm: { title: '请确认', message: '', confirmText: '确认', cancelText: '取消' },
}

const convertPlayerInput: BlockConverter = (block, context) => {
  const { id, props = {} } = block
  // Without a variable the answer would have nowhere to go, so the block is dropped with a warning
  // instead of stopping the compile.
  const variable = readTrimmed(props.variable)
  if (!variable) {
    log.warn('playerInput 缺少写入变量，已跳过')
    return undefined
  }
  const valueType = readOneOf(props.valueType, ['number', 'bool'], 'string')
  // Without a block id the variable names the box. A step that reads as 0 becomes 1, and showLabel
  // and required stay on unless the prop is the boolean false.
  return new OPInputBox({
    id: id || `player-input:${variable}`,
    variable,
    valueType,
    ...readShownTexts(block, { ...INPUT_TEXTS, label: defaultInputLabel(valueType) }, context),
    showLabel: props.showLabel !== false,
    required: props.required !== false,
    minLength: Math.round(readLooseNumber(props.minLength, 0, 0)),
    maxLength: readLooseNumber(props.maxLength, 0, 0),
    ...normalizeInputNumberBounds(props.minValue, props.maxValue),
    step: readLooseNumber(props.step, 0, 0) || 1,
  })
}

const convertSystemMessage: BlockConverter = (block, context) => {
  const { id, props = {} } = block
  const mode = readOneOf(props.mode, ['confirm'], 'alert')
  return new OPSystemMessage({
    id: id || `system-message:${mode}`,
    mode,
    tone: readOneOf(props.tone, ['success', 'warning', 'danger'], 'info'),
    ...readShownTexts(block, MESSAGE_TEXTS[mode], context),
    ...(mode === 'confirm' && { resultVariable: optionalTrimmed(props.resultVariable) }),
  })
}

/** A text that took its default can be translated like an authored one. */
function readShownTexts<Texts extends Record<string, string>>(
  block: ChapterBlock,
  defaults: Texts,
  context: ChapterCompileContext | undefined,
): Texts & { localizations: LocalizationRefs } {
  const authored: Record<string, string> = {}
  const localizations: LocalizationRefs = {}
  // The keys of the defaults decide which props are read, so a field missing from the table is
  // never shown or translated.
  for (const field of Object.keys(defaults)) {
    const text = propAsText(block.props?.[field])
    // Empty text is not recorded, because it would override the default in the merge below.
    if (text) authored[field] = text
    const reference = createLocalizationRef(block, field, context)
    if (reference) localizations[field] = reference
  }
  return { ...defaults, ...authored, localizations }
}

export const playerInput: BlockType = {
  convert: convertPlayerInput,
  // The label is added by hand because its default depends on the value type and so is not in
  // INPUT_TEXTS.
  translatedProps: () => [...Object.keys(INPUT_TEXTS), 'label'],
  performance: refusedInSegments('player-action'),
}

export const systemMessage: BlockType = {
  convert: convertSystemMessage,
  // The confirm texts are the larger set: they have the alert's three fields plus cancelText.
  translatedProps: () => Object.keys(MESSAGE_TEXTS.confirm),
  performance: refusedInSegments('player-action'),
}
