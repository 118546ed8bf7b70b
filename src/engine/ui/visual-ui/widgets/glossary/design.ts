/*
 * Gathers what the parts of a glossary share into one design object, and works out which values of
 * an entry may be shown. The design is built from the element, its preset and a theme: the props
 * are read first, then the templates and colours that depend on them. The list and the detail view
 * then pass that design and an entry to the value function, so both mask locked entries in the
 * same way.
 */
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import {
  drawableTemplate,
  resolvePresetVisualUIGlossaryTemplateContainer,
  type VisualUISubTemplate,
} from '../../style-preset/containers'
import {
  findVisualUIGlossaryTemplateContainer,
  type VisualUIGlossaryTemplateKind,
  visualUIGlossaryTemplateCanvas,
  visualUIGlossaryTemplateElements,
} from '../../templates/lists/glossary'
import type { VisualUIGlossaryTemplateEntry } from '../../templates/lists/materialize-glossary'
import type { WidgetProps } from '../widget'
import type { GlossaryContent, GlossaryEntry } from './entries'
import { type GlossaryProps, readGlossaryProps } from './read-glossary'
import { glossaryThemeColors, resolveGlossaryTheme } from './themes'

type Surroundings = Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'>

/** What all parts of one glossary are drawn with. */
export interface GlossaryDesign extends Surroundings {
  glossary: GlossaryProps
  preset: VisualUIStylePreset
  /**
   * The list item and the detail view draw their built-in markup where their template is
   * undefined.
   */
  templates: Record<VisualUIGlossaryTemplateKind, VisualUISubTemplate | undefined>
  /**
   * True only in runtime mode; elsewhere entries take no clicks and the action button is disabled.
   */
  interactive: boolean
  /** The colours of the chosen theme, else the element's own. */
  accent: string
  panel: string
}

export function createGlossaryDesign(
  surroundings: Surroundings,
  preset: VisualUIStylePreset,
  themeId: string,
): GlossaryDesign {
  const { el, services } = surroundings
  // Read before the templates, since the preset's container is chosen by the detail layout, and
  // before the colours, which fall back to these props.
  const glossary = readGlossaryProps(el, preset)
  const template = (kind: VisualUIGlossaryTemplateKind) =>
    drawableTemplate(el, kind, resolvePresetVisualUIGlossaryTemplateContainer(el, kind, preset, glossary.detailLayout))
  const theme = resolveGlossaryTheme(themeId)
  return {
    ...surroundings,
    glossary,
    preset,
    templates: {
      category: template('category'),
      item: flatItemTemplate(el) ?? template('item'),
      detail: template('detail'),
      pagination: template('pagination'),
      scrollbar: template('scrollbar'),
    },
    interactive: services.mode === 'runtime',
    ...(theme ? glossaryThemeColors(theme, preset) : { accent: glossary.accentColor, panel: glossary.panelFill }),
  }
}

/** The item template of older documents: the glossary's own children. */
function flatItemTemplate(el: VisualUIElement): VisualUISubTemplate | undefined {
  // A container for items takes precedence over loose children. Returning undefined here, as for a
  // glossary without such children, sends the caller on to the ordinary template lookup.
  if (findVisualUIGlossaryTemplateContainer(el, 'item')) return undefined
  const elements = visualUIGlossaryTemplateElements(el, 'item')
  if (elements.length === 0) return undefined
  return { canvas: visualUIGlossaryTemplateCanvas(el, 'item'), elements, isDefault: false }
}

/** What an entry shows: of a locked one, only its category. */
export function shownValues({ glossary, accent }: GlossaryDesign, entry: GlossaryEntry) {
  // Taken from the entry itself, so one flag masks both the record's content and its fetchable
  // form. A locked entry titled "A" with an image yields `lockedTitle`, `lockedBody`, its
  // category, and empty texts for subtitle and image.
  const { unlocked } = entry
  const contentOf = ({ title, subtitle, category, body, image, fields }: GlossaryContent) => ({
    // A blank keeps the height of the line.
    title: unlocked ? title || '\u00a0' : glossary.lockedTitle,
    subtitle: unlocked ? subtitle : '',
    category,
    body: unlocked ? body : glossary.lockedBody,
    image: unlocked ? image : '',
    fields,
  })
  return {
    ...contentOf(entry),
    fetchable: contentOf(entry.fetchable),
    unlocked,
    accent,
    textColor: glossary.textColor,
  } satisfies Partial<VisualUIGlossaryTemplateEntry>
}
