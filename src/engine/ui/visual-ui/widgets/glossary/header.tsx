/*
 * Draws the strip above the glossary: category tabs on one side and theme dots on the other, each
 * present only when the props ask for it. It holds no state. A tab hands its category to the
 * parent through a callback, while a dot writes its theme id to the page variable, and the result
 * of both comes back as props. Clicks are attached only where the design is interactive.
 */
import type { InlineStyle } from '../../../text/paint/css-values'
import { VisualUITemplateList } from '../../presence/template-list'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { visualUIGlossaryTemplateRole } from '../../templates/lists/glossary'
import { idleCategoryColor, inkOn } from '../../templates/lists/glossary-colors'
import { materializeVisualUIGlossaryCategoryTemplateElement } from '../../templates/lists/materialize-glossary'
import { scrollSideways } from '../scroll-sideways'
import { SOUND_TARGET } from '../sound-targets'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { GlossaryDesign } from './design'
import { GLOSSARY_THEMES, glossaryThemeColors, resolveGlossaryTheme } from './themes'

interface Props {
  design: GlossaryDesign
  categories: readonly string[]
  /** The chosen category; absent for all of them. */
  category: string | undefined
  /**
   * The resolved text of the theme variable; it can be empty or name no theme.
   */
  themeId: string
  /**
   * Receives undefined when the tab for all categories is pressed.
   */
  onCategory(category: string | undefined): void
}

/**
 * That tab is an undefined put in front of the categories, so it takes index 0 and is selected
 * while no category is. The prefix in the other keys keeps a category that is itself called "all"
 * from sharing its key.
 */
export function GlossaryHeader({ design, categories, category, themeId, onCategory }: Props) {
  const { glossary } = design
  return (
    <div className="vui-glossary-header">
      <div className="vui-glossary-tabs" onWheel={scrollSideways}>
        {glossary.showCategories && (
          <VisualUITemplateList>
            {[undefined, ...categories].map((tab, index) => (
              <CategoryTab
                key={tab === undefined ? 'all' : `category:${tab}`}
                {...{ design, index }}
                label={tab ?? glossary.allCategoryLabel}
                selected={tab === category}
                onChoose={() => onCategory(tab)}
              />
            ))}
          </VisualUITemplateList>
        )}
      </div>
      {glossary.themeVariable && <ThemeDots design={design} themeId={themeId} />}
    </div>
  )
}

interface TabProps {
  design: GlossaryDesign
  label: string
  /**
   * Counts the tab for all categories as 0, so the first real category has 1.
   */
  index: number
  selected: boolean
  onChoose(): void
}

function CategoryTab({ design, label, index, selected, onChoose }: TabProps) {
  const { accent, glossary } = design
  const template = design.templates.category
  // Without interaction the handler is left out, but the sound target attributes stay.
  const input = { ...SOUND_TARGET, onClick: design.interactive ? onChoose : undefined }
  if (template) {
    // A template learns of the selection only through these values, since its wrapper carries no
    // selected attribute as the built-in pill does.
    const values = { label, index, selected, accent, textColor: glossary.textColor }
    return (
      <div className="vui-glossary-tab" style={template.canvas} {...input}>
        <VisualUISmartTemplateProjection
          canvas={template.canvas}
          elements={template.elements.map((part) => materializeVisualUIGlossaryCategoryTemplateElement(part, values))}
          itemIndex={index}
          roleOf={visualUIGlossaryTemplateRole}
          renderTemplateElement={design.renderTemplateElement}
          renderRole={keepTextsInBox(template, ['category-label'])}
        />
      </div>
    )
  }
  // A selected label takes its colour from the accent, an idle one from the text colour. Below, an
  // unselected pill passes undefined and not false, because React would write
  // data-selected="false" and a selector for the bare attribute would still match.
  const color = selected ? inkOn(accent) : idleCategoryColor(glossary.textColor)
  return (
    <div className="vui-glossary-tab vui-glossary-pill" data-selected={selected || undefined} {...input}>
      <RoleText of={design} textRole="categoryTab" color={color} text={label} />
    </div>
  )
}

function ThemeDots({ design, themeId }: { design: GlossaryDesign; themeId: string }) {
  const translate = useVisualUIInterfaceTranslator(design.services)
  // An unknown id marks the first theme. The lookup returns the very object from the list, which
  // is why the dots can be compared by identity.
  const current = resolveGlossaryTheme(themeId) ?? GLOSSARY_THEMES[0]
  return (
    <div className="vui-glossary-themes">
      {GLOSSARY_THEMES.map((theme) => {
        // The mark does not move here: it follows when the variable's new text arrives as the
        // theme id.
        const choose = () => design.services.setVariable(design.glossary.themeVariable, theme.id)
        // The colour goes through the page's preset, so on a light page a dot shows the darkened
        // accent and not the listed one.
        const style: InlineStyle = { '--vui-glossary-dot': glossaryThemeColors(theme, design.preset).accent }
        return (
          <div
            key={theme.id}
            className="vui-glossary-dot"
            title={translate(theme.label)}
            data-selected={theme === current || undefined}
            style={style}
            {...SOUND_TARGET}
            {...(design.interactive && { onClick: choose })}
          />
        )
      })}
    </div>
  )
}
