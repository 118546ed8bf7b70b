import { mapValues, presentMembers } from '@engine/content/members'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, THEME_PAGE_FILES } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { applyPersonalizationShellTheme } from './apply-theme'

const EVERY_PAGE = PERSONALIZATION_SHELL_THEME_IDS.flatMap((themeId) =>
  THEME_PAGE_FILES.map((file) => ({ themeId, file })),
)

/** What an element does, whatever it looks like. */
function behaviour({ events, refId, visibleIf, tab, props }: VisualUIElement) {
  return presentMembers({ events, refId, visibleIf, tab, bind: props?.bind, mode: props?.mode })
}

function behaviours(document: VisualUIDocument) {
  return mapValues(Object.fromEntries(collectElementsById(document.elements)), behaviour)
}

test.each(EVERY_PAGE)(
  '$file in $themeId keeps what it does, and theming it again changes nothing',
  ({ themeId, file }) => {
    const base = baseDocumentOfFile(file)
    const once = applyPersonalizationShellTheme(base, themeId, {})
    const twice = applyPersonalizationShellTheme(once, themeId, {})
    expect(twice.elements).toEqual(once.elements)
    expect(twice.themeOverrides).toBeUndefined()
    expect(behaviours(once)).toMatchObject(behaviours(base))
  },
)
