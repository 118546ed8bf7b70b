/*
 * Draws the tabs that filter a CG gallery by character, inside a template that the author or the
 * page's look provides. The hook picks the theme and resolves the template to a canvas and
 * elements; the component takes these as props, together with the options. It supplies the tabs
 * state through a context, which translates between a tab's index and a character's key, so the
 * choice itself stays with the caller. TabsTemplate then walks the elements and puts the real
 * labels into the marked tabs element.
 */
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '@engine/themes/data/theme-recipes'
import { isPersonalizationShellThemeId, type PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type ReactNode, use, useMemo } from 'react'
import { usePageLook, VisualUIShellThemeContext, VisualUITabsStateContext } from '../../contexts'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import {
  resolvePresetVisualUISubTemplateContainer,
  type VisualUISubTemplate,
  visualUISmartTemplateContainerCanvas,
} from '../../style-preset/containers'
import { resolveVisualUIFontFamily } from '../../styles/element-style'
import { scrollSideways } from '../scroll-sideways'
import { VisualUITabs } from '../tabs/tabs'
import type { WidgetProps } from '../widget'
import type { CGCharacterOption } from './character-options'

const TABS_ROLE = 'cg-character-tabs'
const INTERACTIVE_ROLES: ReadonlySet<string> = new Set([TABS_ROLE])
/**
 * Multiplied by the number of options: five tabs ask for at least 360px, however narrow the
 * gallery is.
 */
const MIN_TAB_WIDTH_PX = 72

interface CharacterTabsTemplate extends Pick<VisualUISubTemplate, 'canvas' | 'elements'> {
  theme: PersonalizationShellThemeId
}

/** The author's tabs, else tabs in the colours of the page's theme. */
export function useCGCharacterTabsTemplate(gallery: VisualUIElement): CharacterTabsTemplate {
  const look = usePageLook()
  const pageTheme = use(VisualUIShellThemeContext)
  return useMemo(() => {
    const { props, style } = gallery
    // The first valid id wins, so the page's theme goes before the element's own `shellThemeId`.
    // Missing or unknown ids are passed over, and with none left the look's `tabsTheme` applies.
    const authored = [pageTheme, props?.shellThemeId].find(isPersonalizationShellThemeId)
    const theme = authored ?? look.tabsTheme
    const container = resolvePresetVisualUISubTemplateContainer(gallery, 'cg-gallery', 'cg-character-tabs', look.id, {
      cgCharacterTabs: {
        recipe: PERSONALIZATION_SHELL_THEME_RECIPES[theme],
        accentColor: typeof props?.accentColor === 'string' ? props.accentColor : undefined,
        fontFamily: resolveVisualUIFontFamily(style ?? {}),
      },
    })
    // A container without children yields an empty list, so the projection can rely on an array.
    return { theme, canvas: visualUISmartTemplateContainerCanvas(container), elements: container.children ?? [] }
  }, [gallery, pageTheme, look])
}

interface Props extends CharacterTabsTemplate, Pick<WidgetProps, 'services' | 'renderTemplateElement'> {
  options: readonly CGCharacterOption[]
  /** The key of an option. */
  activeCharacter: string
  onChange(key: string): void
  ariaLabel: string
}

/** The row of tabs that narrows a CG gallery to one character. */
export function VisualUICGCharacterTabs(props: Props) {
  const { theme, canvas, services, options, activeCharacter, onChange } = props
  const tabsState = useMemo(
    () => ({
      // With the keys "", "A", "B" and "B" active, this gives 2. A key that no option has gives
      // -1.
      get: () => options.findIndex(({ key }) => key === activeCharacter),
      // The id is ignored because this provider serves a single choice. An index beyond the
      // options changes nothing.
      set(_tabsId: string, index: number) {
        const option = options[index]
        if (option) onChange(option.key)
      },
    }),
    [options, activeCharacter, onChange],
  )
  // Matches "ar" as well as regional forms such as "ar-EG". Otherwise `dir` is left off and the
  // row inherits the direction around it.
  const isRightToLeft = services.interfaceText?.getLocale().startsWith('ar')
  return (
    <div
      className="vui-cg-character-tabs"
      data-visual-ui-cg-character-tabs=""
      data-cg-character-theme={theme}
      dir={isRightToLeft ? 'rtl' : undefined}
      style={{ height: canvas.height }}
      onWheel={scrollSideways}
    >
      <div
        className="vui-cg-character-template"
        data-visual-ui-cg-character-template=""
        style={{ minWidth: MIN_TAB_WIDTH_PX * options.length }}
      >
        <VisualUITabsStateContext value={tabsState}>
          <TabsTemplate tabs={props} canvas={canvas} elements={props.elements} />
        </VisualUITabsStateContext>
      </div>
    </div>
  )
}

function TabsTemplate({ tabs, canvas, elements }: Pick<Props, 'canvas' | 'elements'> & { tabs: Props }) {
  const { services, options, ariaLabel, renderTemplateElement } = tabs

  // A group is drawn in two passes: first itself without its children, then the children on the
  // group's own canvas through this same function. Handing the whole group to
  // `renderTemplateElement` would bypass the check for the tabs element, and a nested one would
  // miss the character labels.
  function renderPart(part: VisualUIElement): ReactNode {
    if (part.type === 'group') {
      return (
        <>
          {renderTemplateElement({ ...part, children: undefined })}
          <TabsTemplate
            tabs={tabs}
            canvas={visualUISmartTemplateContainerCanvas(part)}
            elements={part.children ?? []}
          />
        </>
      )
    }
    // Needs both the type and the role, so other tabs that an author places in the template are
    // drawn as ordinary elements.
    if (part.type !== 'tabs' || visualUISubTemplateRole(part) !== TABS_ROLE) return renderTemplateElement(part)
    // Copies the element, because the template is memoized and must not be changed. The labels
    // keep the order of `options`; the tabs state finds the character by that index.
    const labelled = { ...part, props: { ...part.props, tabs: options.map(({ label }) => label) } }
    return <VisualUITabs el={labelled} services={services} ariaLabel={ariaLabel} />
  }
  return (
    <VisualUISmartTemplateProjection
      canvas={canvas}
      elements={elements}
      renderTemplateElement={renderPart}
      interactiveRoles={INTERACTIVE_ROLES}
    />
  )
}
