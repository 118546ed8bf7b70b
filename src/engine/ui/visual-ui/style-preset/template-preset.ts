// The presets of single templates, which widgets compute while they draw. Whole pages are in `apply-preset.ts`, with
// the layouts that only themed games fetch.
import { mapThemeElementTree } from '@engine/themes/data/document-tools'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import {
  VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP,
  VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP,
  VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP,
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP,
} from '../document/template-markers'
import { toggleElementPreset, transformSpringBookValue } from './colors'
import { clearDialogueTextShadows } from './dialogue-shadows'

const SMART_TEMPLATE_KIND_PROPS = [
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP,
  VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP,
  VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP,
]

/** Records on every template container of the tree which preset it is drawn for. */
export function markSmartTemplateAppearance(root: VisualUIElement, preset: VisualUIStylePreset): VisualUIElement {
  return mapThemeElementTree(root, (element) => {
    const { type, props } = element
    if (type !== 'group' || !SMART_TEMPLATE_KIND_PROPS.some((key) => typeof props?.[key] === 'string')) return element
    return { ...element, props: { ...props, [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: preset } }
  })
}

/** Recolours one dark template. Unlike a page, it gets no pictures and no new layout. */
export function applyVisualUIStylePresetToTemplateElement(
  container: VisualUIElement,
  preset: VisualUIStylePreset,
): VisualUIElement {
  if (preset === 'dark') return markSmartTemplateAppearance(container, preset)
  const recolored =
    preset === 'light' ? toggleElementPreset(container) : transformSpringBookValue(container, [], 'to-spring-book')
  return markSmartTemplateAppearance(clearDialogueTextShadows(recolored), preset)
}
