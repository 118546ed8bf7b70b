/*
 * Declares the palette setting as a list of rows, each with a mode, a colour and extra CSS for the
 * name and again for the text. The field keys are the ones resolveDialogueStyle reads from a row,
 * so both must change together.
 */
import { type ArrayItemBuilder, settings } from '@qev-studio/sdk'
import { DEFAULT_NAME_MODE, DEFAULT_TEXT_MODE } from './palette'

const MAX_ROWS = 50
const DEFAULT_COLOR = '#ffffff'
const MODE_LABELS = { theme: '跟随角色预设色', custom: '自定义', none: '不染色' }

/**
 * The empty character matches no line, because the resolver returns early for an empty id. A new
 * row therefore has no effect until a character is chosen.
 */
const NEW_ROW = {
  character: '',
  mode: DEFAULT_NAME_MODE,
  color: DEFAULT_COLOR,
  css: '',
  textMode: DEFAULT_TEXT_MODE,
  textColor: DEFAULT_COLOR,
  textCss: '',
}

function rowFields(field: ArrayItemBuilder) {
  // modeKey is the key of the mode field in the same row, so the name and text colours are enabled
  // independently.
  const customColor = (label: string, modeKey: string) =>
    field.color(label).allowAlpha().default(DEFAULT_COLOR).enabledWhen(modeKey, 'custom')
  return {
    character: field.character('角色'),
    mode: field.enum('名字取色', ['theme', 'custom', 'none']).labels(MODE_LABELS).default(DEFAULT_NAME_MODE),
    color: customColor('名字颜色', 'mode').describe('名字取色选「自定义」时才生效。'),
    css: field
      .string('名字补充 CSS')
      .describe(
        '可选,例如 "text-shadow: 0 0 6px #fff"。只作用在名字牌文字上;position 之类改布局的属性会跟引擎排版打架,不建议写。',
      ),
    textMode: field.enum('正文取色', ['none', 'theme', 'custom']).labels(MODE_LABELS).default(DEFAULT_TEXT_MODE),
    textColor: customColor('正文颜色', 'textMode').describe('正文取色选「自定义」时才生效。'),
    textCss: field
      .string('正文补充 CSS')
      .describe('可选。剧本里用 [color=xx] 标记过的片段不受影响 —— 那是行内样式,优先级比这里高。'),
  }
}

export const PALETTE_SETTINGS = settings((field) => ({
  palette: field
    .array('角色配色', rowFields)
    .describe('给角色配专属的名字和正文颜色。名字和正文各配各的,没列在这里的角色保持全局颜色不变。')
    .addLabel('添加角色')
    .emptyHint('还没有给任何角色配颜色 —— 所有对话都用对话框样式里的全局颜色。')
    .itemDefault(NEW_ROW)
    .maxItems(MAX_ROWS),
}))
