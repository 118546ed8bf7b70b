import type { VisualUIProps } from '@engine/types/visual-ui'
import type { CSSProperties, ReactNode } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import type { ChoiceState } from './entries'
import type { ChoiceFlow } from './flow'

export const DEFAULT_FOCUS_COLOR = '#7fd4c8'
export const DEFAULT_OPTION_FILL = 'rgba(7, 16, 24, 0.86)'
export const DEFAULT_OPTION_TEXT_COLOR = '#e8f1f0'
export const CHOICE_FONT_FAMILY = '"PingFang SC", "Microsoft YaHei", sans-serif'
export const NUMBER_FONT_FAMILY = 'SFMono-Regular, Consolas, monospace'

export interface OptionContent {
  index: number
  state: ChoiceState
  text: ReactNode
  images: ReactNode
}

/** All that differs between the built-in look and the template look. The list does the rest for both. */
export interface ChoiceLook {
  flow: ChoiceFlow
  focusColor: string
  /** Hold the option images and the sounds. */
  itemProps: VisualUIProps
  rootStyle?: CSSProperties
  /** What lies under the options, given the list's background image. */
  renderSurface(background: ReactNode): ReactNode
  optionClass: string
  optionStyle: InlineStyle
  renderOption(content: OptionContent): ReactNode
}
