/*
 * Reads the loose props and style of a glossary element into one complete object, giving defaults
 * for what is absent and holding list sizes within limits. Texts, numbers and choices each go
 * through a reader, so the widget does not test raw values itself. The preset affects colours
 * alone; a caller that needs only names or sources can leave it out and gets those of a dark page.
 */
import { clamp } from '@engine/base/numbers'
import { readLooseNumber, readOneOf, readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { visualUIStylePresetColor } from '../../style-preset/colors'

const DEFAULT_RADIUS_PX = 14

/**
 * Derived from the returned object, so a prop added there joins the type without a second edit.
 */
export type GlossaryProps = ReturnType<typeof readGlossaryProps>

/** Colours that the author left out are those of the page's look. */
export function readGlossaryProps({ props = {}, style = {} }: VisualUIElement, preset: VisualUIStylePreset = 'dark') {
  // An empty text takes the fallback as well, so clearing a label in the editor brings back the
  // default instead of a blank tab or button.
  const filledText = (key: string, fallback: string) => readText(props[key]) || fallback
  // Zero counts as not set, and the limits come after the fallback: for listRows, 0 gives 8, 2
  // gives 4 and 20 gives 16.
  const numberIn = (key: string, fallback: number, min: number, max: number) =>
    clamp(readLooseNumber(props[key], 0) || fallback, min, max)
  // Rows are rounded down after the limits, so 7.9 gives 7 and the result stays within 4 to 16.
  // The show switches are off only for an explicit false; a missing value leaves them on.
  return {
    sharedSource: readText(props.sharedSource),
    slotSource: readText(props.slotSource),
    readSource: readText(props.readSource),
    markReadTarget: readText(props.markReadTarget),

    detailLayout: readOneOf(props.detailLayout, ['portrait'], 'text'),
    listRatio: numberIn('listRatio', 34, 20, 60),
    listRows: Math.floor(numberIn('listRows', 8, 4, 16)),
    navigationMode: readOneOf(props.navigationMode, ['scroll'], 'pagination'),
    radius: readStrictNumber(style.radius, DEFAULT_RADIUS_PX, 0),

    showCategories: props.showCategories !== false,
    allCategoryLabel: filledText('allCategoryLabel', '全部'),
    lockedMode: readOneOf(props.lockedMode, ['hidden'], 'masked'),
    lockedTitle: filledText('lockedTitle', '???'),
    lockedBody: readText(props.lockedBody, '尚未解锁。'),
    showUnreadDots: props.showUnreadDots !== false,
    emptyText: readText(props.emptyText, '还没有任何词条'),

    themeVariable: readText(props.themeVariable),
    accentColor: filledText('accentColor', visualUIStylePresetColor('#7fd4c8', preset)),
    panelFill: readText(props.panelFill, visualUIStylePresetColor('rgba(10, 18, 28, 0.72)', preset)),
    textColor: filledText('textColor', visualUIStylePresetColor('#e8edf2', preset)),

    titleField: filledText('titleField', 'title'),
    categoryField: readText(props.categoryField, 'category'),
    subtitleField: readText(props.subtitleField, 'subtitle'),
    bodyField: readText(props.bodyField, 'body'),
    imageField: readText(props.imageField, 'image'),
    orderField: readText(props.orderField, 'order'),
    unlockedField: readText(props.unlockedField, 'unlocked'),

    actionTarget: readText(props.actionTarget),
    actionLabel: filledText('actionLabel', '使用'),
    actionParamName: filledText('actionParamName', 'entryId'),
    actionValueField: filledText('actionValueField', 'id'),
    actionEnabledField: readText(props.actionEnabledField),
  }
}
