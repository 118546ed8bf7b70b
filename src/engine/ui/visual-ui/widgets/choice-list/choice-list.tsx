/*
 * Draws the options of a choice in three steps: it gathers the entries, picks a look and hands
 * both to the menu. Lists split into templates take their look from those, and others from their
 * own props and style. The root carries the shared style and the background, and the menu handles
 * the options.
 */
import { useId } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { resolveVisualUIFontFamily } from '../../styles/element-style'
import type { WidgetProps } from '../widget'
import { builtInLook } from './built-in-look'
import { editorChoices, entrySignature, runtimeChoices } from './entries'
import { useChoiceImages } from './images'
import { CHOICE_FONT_FAMILY } from './look'
import { ChoiceMenu } from './menu'
import { CHOICE_INSTANCE_ATTRIBUTE, templateLook } from './template-look'
import { isSplitChoiceList } from './templates'
import './choice-list.css'

/** The options of a story choice. Without a choice to present, it shows the author's preview options. */
export function VisualUIChoiceList({ el, services, templates = {}, isRuntimeChoice }: WidgetProps) {
  const { mode, resolveAssetUrl } = services
  // The look of the templates and the attribute on the root must get the same id, which tells this
  // list from others on the page.
  const instance = useId()
  const entries = isRuntimeChoice ? runtimeChoices(services.invocationProps.choices) : editorChoices(el.props)
  const look = isSplitChoiceList(el)
    ? templateLook(el, { templates, optionCount: entries.length, instance, resolveAssetUrl })
    : builtInLook(el)
  const { background, optionImages } = useChoiceImages(el.props ?? {}, look.itemProps, resolveAssetUrl)
  // The font family stands after the root style of the look and so overrides one given there.
  const style: InlineStyle = {
    ...look.rootStyle,
    fontFamily: resolveVisualUIFontFamily(el.style) ?? CHOICE_FONT_FAMILY,
    '--choice-focus-color': look.focusColor,
  }
  // The key of the menu changes with the mode or the entries, so React mounts a new menu and no
  // state of an earlier choice, such as a pick, carries over.
  return (
    <div
      className="vui-fill vui-choice-list"
      data-visual-ui-smart="choice-list"
      data-visual-ui-choice-mode={mode}
      {...{ [CHOICE_INSTANCE_ATTRIBUTE]: instance }}
      style={style}
    >
      {look.renderSurface(background)}
      <ChoiceMenu
        key={`${mode}|${entrySignature(entries)}`}
        {...{ el, services, entries, look }}
        images={optionImages}
      />
    </div>
  )
}
