import { resolveBuiltinTransitionRuleUrl } from '@engine/application/assets/builtin-transition-rules'
import { mountTestPage } from '@engine/testing/rigs/test-page'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { widgetFor } from '@engine/ui/visual-ui/widgets/table'
import { expect, test } from 'vitest'

const PAGES = import.meta.glob('../../samples/showcase/ui/*.json', { eager: true, import: 'default' })

test.each(Object.entries(PAGES))('%s is sound, has all its files and is drawn whole', async (_, page) => {
  const { document, warnings } = parseVisualUIDocument(page)
  expect(warnings).toEqual([])
  expect(document.elements.filter((el) => !widgetFor(el))).toEqual([])

  const { root } = mountTestPage([], {
    document: { ...document },
    size: { width: 320, height: 180 },
    services: {
      resolveAssetUrl: (reference) =>
        resolveBuiltinTransitionRuleUrl(reference) ?? `/samples/showcase/assets/${reference}`,
    },
  })
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
})
