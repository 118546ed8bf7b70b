import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { applyPersonalizationShellTheme } from './apply-theme'
import { loadDocumentThemes } from './document-themes'

type Earlier = Pick<VisualUIElement, 'style' | 'props'> & { rect?: Partial<VisualUIElement['rect']> }
type Row = [PersonalizationShellThemeId, ThemePageFile, id: string, Earlier]

test.each<Row>([
  ['weave', 'loading-screen', 'loading-background', { style: { fill: 'transparent' } }],
  ['axis-original', 'choice-dialog', 'choice-dialog-list', { rect: { y: 335 } }],
  ['axis-original', 'choice-dialog', 'choice-dialog-text', { rect: { y: 413 } }],
  ['mascot', 'history-screen', 'history-speaker', { rect: { y: 16, h: 22 }, style: { fontSize: 12 } }],
  [
    'sharp',
    'title-screen',
    'menu-start',
    { style: { customCss: '& > div { justify-content: flex-start !important; } &:hover { opacity: .78; }' } },
  ],
  ['grassland', 'choice-dialog', 'choice-dialog-text', { rect: { y: 341, h: 48 } }],
  [
    'axis-original',
    'history-screen',
    'close-btn',
    {
      style: {
        fontSize: 14 * (1920 / 1440),
        customCss: '&:focus { outline-offset: 3px; } & > div { justify-content: flex-start !important; }',
      },
    },
  ],
  [
    'literary',
    'history-screen',
    'close-btn',
    { style: { customCss: '&:focus { outline-offset: 3px; } & > div { justify-content: flex-start !important; }' } },
  ],
  ['weave', 'choice-dialog', 'choice-dialog-text', { props: { disabledColor: '#776c5f' } }],
  ['classic', 'paragraph', 'paragraph', { props: { inactiveColor: '#808080' } }],
  [
    'spring-book',
    'choice-dialog',
    'choice-dialog-list',
    { style: { customCss: '& .vui-choice-menu { overflow: visible !important; }' } },
  ],
  ['spring-book', 'history-screen', 'hint', { style: { color: '#778da2' } }],
  [
    'spring-book',
    'save-screen',
    'spring-book-load-tab',
    {
      style: { color: '#e77968', borderColor: '#e77968', customCss: 'border-bottom: 4px solid #e77968;' },
      props: { textByGridMode: undefined, selectedInGridMode: undefined },
    },
  ],
  [
    'campus-notes',
    'save-screen',
    'save-mode-save',
    {
      style: { color: '#cf5141', customCss: '&::after { content: ""; }' },
      props: {
        pressSelectionGroup: 'campus-notes-save-mode',
        pressSelected: true,
        pressSelectionOnPointerEnter: false,
        selectedInGridMode: undefined,
      },
    },
  ],
])('a %s page stored before the theme changed its %s shows as one of today, in any theme', async (...row) => {
  const [themeId, file, id, earlier] = row
  const themes = await loadDocumentThemes([themeId, 'classic'])
  const today = applyPersonalizationShellTheme(baseDocumentOfFile(file), themeId, themes)
  const elements = today.elements.map((element) =>
    element.id === id
      ? {
          ...element,
          rect: { ...element.rect, ...earlier.rect },
          style: { ...element.style, ...earlier.style },
          props: { ...element.props, ...earlier.props },
        }
      : element,
  )
  for (const next of [themeId, 'classic'] as const) {
    const shown = applyPersonalizationShellTheme({ ...today, elements }, next, themes)
    expect(shown.elements).toEqual(applyPersonalizationShellTheme(today, next, themes).elements)
  }
})
