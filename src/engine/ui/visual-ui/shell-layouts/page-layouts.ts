import { importChecked } from '@engine/base/late-code'
// The page fetches the layouts while it loads its pictures. Its widgets ask here which layout they wear.
import { CURATED_SHELL_RECIPES, isCuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { SELECTED_SHELL_THEME_RECIPES } from '@engine/themes/data/recipes'
import type { ShellPalette } from '@engine/themes/data/shell-recipe'
import { THEME_LOOKS } from '@engine/themes/data/theme-looks'
import type { VisualUIDocument, VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { CustomTemplateKinds, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { createContext, use, useEffect, useMemo, useState } from 'react'
import { usePageLook } from '../contexts'
import { pageLookOf } from '../renderer/style-preset'
import { log } from '../runtime/log'
import { type ShellLayoutThemeId, selectedShellLayoutTheme } from './layout-theme'

type LayoutServices = Pick<VisualUIRuntimeServices, 'loadCustomTemplateKinds'>

/** The views, and what tells which elements draw their own templates instead. */
export type ShellLayouts = typeof import('./layouts') & { customTemplateKinds: CustomTemplateKinds }

/** Undefined where no element asks for a layout, or where the code could not be fetched. */
export type PageLayouts = ShellLayouts | 'loading' | undefined

export const VisualUIShellLayoutsContext = createContext<PageLayouts>(undefined)

/** A page must not show while this is "loading". */
export function useShellLayouts(document: VisualUIDocument, services: LayoutServices): PageLayouts {
  const wanted = useMemo(() => {
    const { wearsShellLayouts } = pageLookOf(document)
    return wearsShellLayouts ? [...new Set(layoutThemesOf(document.elements))].sort() : []
  }, [document])
  const key = wanted.join()
  const [fetched, setFetched] = useState<{ key: string; layouts?: ShellLayouts }>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other elements with the same themes need nothing new.
  useEffect(() => {
    if (!key) return
    let isWanted = true
    void fetchLayouts(wanted, services).then((layouts) => {
      if (isWanted) setFetched({ key, layouts })
    })
    return () => {
      isWanted = false
    }
  }, [key])
  if (!key) return undefined
  return fetched?.key === key ? fetched.layouts : 'loading'
}

function layoutThemesOf(elements: readonly VisualUIElement[]): ShellLayoutThemeId[] {
  return elements.flatMap((element) => {
    const themeId = selectedShellLayoutTheme(element)
    const inside = layoutThemesOf(element.children ?? [])
    return themeId ? [themeId, ...inside] : inside
  })
}

export const importLayouts = () => importChecked(() => import('./layouts'))

/** Never rejects: the widgets can also draw their templates. */
async function fetchLayouts(
  themeIds: readonly ShellLayoutThemeId[],
  services: LayoutServices,
): Promise<ShellLayouts | undefined> {
  try {
    const [views, customTemplateKinds] = await Promise.all([
      importLayouts(),
      services.loadCustomTemplateKinds?.(themeIds),
    ])
    return { ...views, customTemplateKinds: customTemplateKinds ?? (() => []) }
  } catch (error) {
    log.warn('the layouts of the theme could not be loaded', error)
    return undefined
  }
}

export interface WornShellLayout {
  themeId: ShellLayoutThemeId
  palette: ShellPalette
  /** The look that the theme's templates are drawn for. */
  templateLook: VisualUIStylePreset
  layouts: PageLayouts
  /** The templates that the author changed, joined by commas. The element then draws them instead of the layout. */
  templateFallback?: string
}

/** Returns undefined for an element that asks for no layout. */
export function useWornShellLayout(element: VisualUIElement): WornShellLayout | undefined {
  const look = usePageLook()
  const layouts = use(VisualUIShellLayoutsContext)
  const themeId = look.wearsShellLayouts ? selectedShellLayoutTheme(element) : undefined
  if (!themeId) return undefined
  const { palette } = isCuratedShellThemeId(themeId)
    ? CURATED_SHELL_RECIPES[themeId]
    : SELECTED_SHELL_THEME_RECIPES[themeId]
  const worn = { themeId, palette, templateLook: THEME_LOOKS[themeId].templates, layouts }
  if (!layouts || layouts === 'loading') return worn
  const customKinds = layouts.customTemplateKinds(element, themeId)
  return { ...worn, templateFallback: customKinds.join() || undefined }
}
