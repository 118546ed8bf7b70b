/*
 * Builds the look of a list from its templates for item, indicator, number and text. The layout
 * and the style sheet are computed once for the list, and `renderOption` then draws the layers for
 * each option and state. Every layer passes through the same component, which separates position,
 * transform and presence into nested boxes. The templates' custom CSS is rendered once with the
 * surface and is limited to this list by its instance attribute.
 */
import { readNumeric, readOneOf, readText, readTrimmed } from '@engine/content/read'
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { type CSSProperties, type ReactNode, useRef } from 'react'
import type { AssetUrlResolver, InlineStyle } from '../../../text/paint/css-values'
import { visualUITextPaintStyle } from '../../../text/paint/paint-style'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { compileVisualUICustomCssForScope } from '../../custom-css/compile'
import { visualUICssScope } from '../../custom-css/scope'
import { attributeSelector } from '../../projection/scoped-css'
import { resolveVisualUIFontFamily, resolveVisualUIOpacity, resolveVisualUITransform } from '../../styles/element-style'
import { textStyles } from '../../styles/text-style'
import { type ChoiceState, choiceNumberLabel } from './entries'
import { readLength } from './flow'
import {
  type ChoiceLook,
  DEFAULT_FOCUS_COLOR,
  DEFAULT_OPTION_FILL,
  NUMBER_FONT_FAMILY,
  type OptionContent,
} from './look'
import { templateLayout } from './template-layout'
import {
  DEFAULT_OPACITY_PERCENT,
  DEFAULT_TEXT_COLORS,
  resolveChoiceTextPaintSource,
  stateVariables,
} from './template-paint'
import type { ChoiceTemplateSet } from './templates'
import { stretching, useFittedText } from './use-fitted-text'

type Slot = keyof ChoiceTemplateSet

/** On a list's root. Two pages may hold templates of the same id. */
export const CHOICE_INSTANCE_ATTRIBUTE = 'data-visual-ui-choice-instance'

/** Themes know the indicator by its second class. */
const LAYER_CLASSES: Readonly<Record<Slot, string>> = {
  item: 'vui-choice-item-surface',
  indicator: 'vui-choice-line vui-choice-indicator',
  number: 'vui-choice-number',
  text: 'vui-choice-text',
}

interface Options {
  templates: ChoiceTemplateSet
  optionCount: number
  instance: string
  resolveAssetUrl: AssetUrlResolver
}

/** Each template is drawn once for each option, as a layer at its authored place. */
export function templateLook(list: VisualUIElement, options: Options): ChoiceLook {
  const { templates, resolveAssetUrl } = options
  // The count takes part because a centered flow starts elsewhere for each number of options.
  const layout = templateLayout(list, templates, options.optionCount)
  const css = templateCss(options)

  function layer(slot: Slot, style: CSSProperties, children?: ReactNode): ReactNode {
    // Draws nothing when the template is missing or the layout gave it no box, which is how hidden
    // templates disappear.
    const template = templates[slot]
    const box = layout.layers[slot]
    return (
      template && box && <ProjectedChoiceLayer {...{ slot, template, box, style }}>{children}</ProjectedChoiceLayer>
    )
  }

  function paintedLayer(slot: 'number' | 'text', state: ChoiceState, content: ReactNode): ReactNode {
    const template = templates[slot]
    if (!template) return null
    // The paint depends on the state, so a hover or press can change the color and the effects of
    // the glyphs. The color comes after the typography in the style below and replaces any color
    // set there.
    const source = resolveChoiceTextPaintSource(template, state, DEFAULT_TEXT_COLORS[slot])
    return layer(
      slot,
      { ...typography(slot, template), color: source.color },
      <VisualUITextPaintLayer
        paintStyle={visualUITextPaintStyle(source, resolveAssetUrl)}
        contentProps={{ className: 'vui-choice-text-paint', 'data-visual-ui-choice-text-paint': slot }}
        style={slot === 'text' ? { display: 'block', width: '100%', minWidth: 0 } : undefined}
      >
        {content}
      </VisualUITextPaintLayer>,
    )
  }

  function renderOption({ index, state, text, images }: OptionContent): ReactNode {
    // The number counts the position on screen, not the entry's `originalIndex`, so the labels run
    // on without gaps. The content is built once and goes either into the migrated row or straight
    // into the option.
    const content = (
      <>
        {paintedLayer('number', state, choiceNumberLabel(index, templates.number?.props))}
        {paintedLayer('text', state, text)}
      </>
    )
    return (
      <>
        {layer('item', itemSurfaceStyle(templates.item?.style), images)}
        {layer('indicator', indicatorStyle(templates.indicator))}
        {layout.contentRow ? (
          <span data-visual-ui-choice-legacy-content="" style={layout.contentRow}>
            {content}
          </span>
        ) : (
          content
        )}
      </>
    )
  }

  // In `optionStyle` the later entries win, so the height and the corner radius given here replace
  // those of the layout. The layout has a radius just for migrated lists, while here the item's
  // own radius applies to every list.
  return {
    flow: layout.flow,
    focusColor: readTrimmed(templates.item?.props?.focusColor, DEFAULT_FOCUS_COLOR),
    itemProps: templates.item?.props ?? {},
    // The style element comes with the surface so that it exists once for the list and not once
    // for each option. Without custom CSS it is left out.
    renderSurface: (background) => (
      <>
        {css && <style data-visual-ui-choice-template-css="">{css}</style>}
        <div
          data-visual-ui-choice-list-surface=""
          data-visual-ui-choice-presence-layer=""
          style={{ ...surfaceStyle(list.style, 'transparent'), ...presenceStyle(list.style, 100) }}
        >
          {background}
        </div>
      </>
    ),
    optionClass: 'vui-choice-projected-button',
    optionStyle: {
      ...layout.option,
      height: stretching(layout.option.height),
      ...stateVariables(templates),
      // For the focus ring, which would stand off the card's round corners.
      borderRadius: readLength(templates.item?.style?.radius, 0),
    },
    renderOption,
  }
}

interface LayerProps {
  slot: Slot
  template: VisualUIElement
  box: CSSProperties
  style: CSSProperties
  children: ReactNode
}

/** Blur and opacity share the innermost box: under a translucent ancestor there would be nothing behind it to blur. */
function ProjectedChoiceLayer({ slot, template, box, style, children }: LayerProps) {
  // Hooks must run in every layer, but the ref is attached just for the text. In the other layers
  // it stays null.
  const textLayer = useRef<HTMLSpanElement>(null)
  useFittedText(textLayer, style, children)
  // The outer box holds the place, the middle one the transform and the inner one the look. The
  // item lies below the other layers by its z-index. Layers other than the text are hidden from
  // assistive technology.
  return (
    <span
      className="vui-choice-layer"
      data-visual-ui-id={template.id}
      data-visual-ui-choice-template={template.type}
      aria-hidden={slot !== 'text' || undefined}
      style={{ ...box, top: stretching(box.top), height: stretching(box.height), zIndex: slot === 'item' ? 0 : 2 }}
    >
      <span
        className="vui-fill"
        data-visual-ui-transform=""
        style={{ transform: resolveVisualUITransform(template).cssTransform }}
      >
        <span
          ref={slot === 'text' ? textLayer : undefined}
          className={`vui-fill ${LAYER_CLASSES[slot]} vui-choice-template-css`}
          data-visual-ui-choice-presence-layer=""
          style={{ ...style, ...presenceStyle(template.style, DEFAULT_OPACITY_PERCENT[slot]) }}
        >
          {children}
        </span>
      </span>
    </span>
  )
}

function presenceStyle(style: VisualUIStyle | undefined, defaultOpacityPercent: number): InlineStyle {
  // A blur of 0 leaves the property unset. Any filter value other than none would create a
  // stacking context.
  const blur = readLength(style?.backdropBlur, 0)
  return {
    '--vui-choice-layer-opacity': resolveVisualUIOpacity(style, defaultOpacityPercent),
    backdropFilter: blur > 0 ? `blur(${blur}px)` : undefined,
  }
}

function surfaceStyle(style: VisualUIStyle | undefined, defaultFill: string): CSSProperties {
  // Width and color fall back one by one, so a style without a border gives "0px solid
  // transparent", which is still a valid declaration.
  return {
    background: readTrimmed(style?.fill, defaultFill),
    border: `${readLength(style?.borderWidth, 0)}px solid ${readTrimmed(style?.borderColor, 'transparent')}`,
    borderRadius: readLength(style?.radius, 0),
  }
}

/** The style sheet sets the border from these, as a template's own CSS may change one side of it or the corners. */
function itemSurfaceStyle(style: VisualUIStyle | undefined): InlineStyle {
  // Just the background is set directly. Border and radius travel as variables, because an inline
  // declaration would win over the template's own CSS.
  const { background, border, borderRadius } = surfaceStyle(style, DEFAULT_OPTION_FILL)
  return { background, '--vui-choice-item-border': border, '--vui-choice-item-radius': `${borderRadius}px` }
}

function indicatorStyle(template: VisualUIElement | undefined): CSSProperties {
  const fill = readTrimmed(template?.style?.fill, DEFAULT_FOCUS_COLOR)
  // The glow takes the color of the fill, and a glow of 0 sets no shadow at all.
  const glow = readLength(template?.props?.glow, 0)
  return {
    background: fill,
    borderRadius: readLength(template?.style?.radius, 0),
    boxShadow: glow > 0 ? `0 0 ${glow}px ${fill}` : undefined,
  }
}

function typography(slot: 'number' | 'text', { style = {}, props = {} }: VisualUIElement): CSSProperties {
  // Alignments other than center and right, including a missing one, become left. The same word
  // works for `justifyContent`, which also knows left, center and right.
  const textAlign = readOneOf(style.textAlign, ['center', 'right'], 'left')
  const alignment = { textAlign, justifyContent: textAlign }
  if (slot === 'text') {
    // The default weight stands before the spread so that an authored one replaces it. The
    // alignment follows the text styles and therefore has the last word.
    return {
      ...textStyles({ fontWeight: 560, ...style }),
      ...alignment,
      lineHeight: readNumeric(props.lineHeight) ?? 1.45,
    }
  }
  // The number takes just these four properties from the text styles and the font. Other results
  // of `textStyles` do not reach it.
  const { fontSize, fontWeight, letterSpacing } = textStyles({ fontSize: 14, fontWeight: 700, ...style })
  const fontFamily = resolveVisualUIFontFamily(style) ?? NUMBER_FONT_FAMILY
  return { fontFamily, fontSize, fontWeight, letterSpacing, ...alignment }
}

/** One sheet for the whole list, in which a template's rules reach its layer in every option. */
function templateCss({ templates: { item, indicator, number, text }, instance }: Options): string {
  // `:where` adds no specificity, so limiting the rules to one list does not make them stronger
  // than the author wrote them.
  const list = `:where(${attributeSelector(CHOICE_INSTANCE_ATTRIBUTE, instance)})`
  return [item, indicator, number, text]
    .filter((template) => template !== undefined)
    .map(({ id, style }) => {
      // Replaces the class at the end of the usual scope with the one on the layer's innermost
      // box, so that the rules land on the box that carries the styles.
      const layer = visualUICssScope(id).replace(/\.vui-css$/, '.vui-choice-template-css')
      // Templates that compile to nothing are filtered out below. If none has rules the result is
      // empty, and no style element is rendered.
      return compileVisualUICustomCssForScope(`${list} ${layer}`, readText(style?.customCss))
    })
    .filter(Boolean)
    .join('\n')
}
