import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { ReactNode } from 'react'
import { type EscapeStack, EscapeStackContext } from '../../use-escape-handler'
import {
  VisualUIAssetsReadyContext,
  VisualUIEmptyTabsContext,
  VisualUIGalleryElementsContext,
  VisualUIPageLookContext,
  VisualUIPageScaleContext,
  VisualUIShellThemeContext,
  type VisualUITabsState,
  VisualUITabsStateContext,
} from '../contexts'
import { VisualUITemplateMotionContext, type VisualUITemplateMotionState } from '../presence/template-motion'
import { type PageLayouts, VisualUIShellLayoutsContext } from '../shell-layouts/page-layouts'
import { pageLookOf } from './style-preset'

interface Props {
  document: VisualUIDocument
  assetsReady: boolean
  shellLayouts: PageLayouts
  scale: number
  templateMotion: VisualUITemplateMotionState
  tabs: VisualUITabsState
  emptyTabs: ReadonlySet<string>
  escapeStack: EscapeStack
  children: ReactNode
}

export function PageContexts(props: Props) {
  const { document, assetsReady, shellLayouts, scale, templateMotion, tabs, emptyTabs, escapeStack, children } = props
  return (
    <VisualUIAssetsReadyContext value={assetsReady}>
      <VisualUITemplateMotionContext value={templateMotion}>
        <VisualUIGalleryElementsContext value={document.elements}>
          <VisualUIShellThemeContext value={document.themePreset}>
            <VisualUIPageLookContext value={pageLookOf(document)}>
              <VisualUITabsStateContext value={tabs}>
                <VisualUIEmptyTabsContext value={emptyTabs}>
                  <VisualUIPageScaleContext value={scale}>
                    <VisualUIShellLayoutsContext value={shellLayouts}>
                      <EscapeStackContext value={escapeStack}>{children}</EscapeStackContext>
                    </VisualUIShellLayoutsContext>
                  </VisualUIPageScaleContext>
                </VisualUIEmptyTabsContext>
              </VisualUITabsStateContext>
            </VisualUIPageLookContext>
          </VisualUIShellThemeContext>
        </VisualUIGalleryElementsContext>
      </VisualUITemplateMotionContext>
    </VisualUIAssetsReadyContext>
  )
}
