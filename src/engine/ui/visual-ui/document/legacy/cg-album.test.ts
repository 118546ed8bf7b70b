import { deepFreeze } from '@engine/base/records'
import { expect, test } from 'vitest'
import { parseVisualUIDocument } from '../parse-document'
import { upgradeVisualUICGAlbumDocument } from './cg-album'

const element = (type: string, props: object, ...children: object[]) => ({
  id: type,
  type,
  rect: { x: 0, y: 0, w: 1, h: 1 },
  props,
  children,
})
const image = (props: object) => element('image', { __smartTemplateRole: 'cg-detail-image', ...props })
const ROLE = { __smartTemplateRole: 'cg-detail-image' }

function galleryWith(template: object, part: object) {
  const container = element('group', template, element('group', {}, part))
  return deepFreeze([element('cg-gallery', { albumTransitionMs: 600 }, container)])
}

const OLD_DETAIL = { __smartTemplateKind: 'cg-detail' }
const DETAIL = { ...OLD_DETAIL, __smartTemplateSchema: 2 }

test.each([
  [
    'the entry picture becomes an album',
    OLD_DETAIL,
    image({ asset: '{{item.image}}' }),
    'cg-album',
    { ...ROLE, transitionMs: 600 },
  ],
  [
    'a grid cell gets no transition',
    { __smartTemplateKind: 'cg-item' },
    image({ asset: 'a.png', __smartTemplateContentBinding: 'item.image' }),
    'cg-album',
    ROLE,
  ],
  ["the author's picture stays", OLD_DETAIL, image({ asset: 'a.png' }), 'image', { ...ROLE, asset: 'a.png' }],
  [
    'an image in a current template stays',
    DETAIL,
    image({ asset: '{{item.image}}' }),
    'image',
    { ...ROLE, asset: '{{item.image}}' },
  ],
  [
    'an album takes the transition',
    DETAIL,
    element('cg-album', { source: '' }),
    'cg-album',
    { source: '', transitionMs: 600 },
  ],
  [
    'an album keeps its own transition',
    DETAIL,
    element('cg-album', { transitionMs: 0 }),
    'cg-album',
    { transitionMs: 0 },
  ],
  [
    'an album with a source is left alone',
    DETAIL,
    element('cg-album', { source: 'ext:a' }),
    'cg-album',
    { source: 'ext:a' },
  ],
])('%s, in the baselines too, and once', (_, template, part, type, props) => {
  const elements = galleryWith(template, part)
  const { document } = parseVisualUIDocument({ elements, themeRecipeBase: { elements }, stylePresetBase: { elements } })
  for (const holder of [document, document.themeRecipeBase, document.stylePresetBase]) {
    const container = holder?.elements[0]?.children?.[0]
    const upgraded = container?.children?.[0]?.children?.[0]
    expect(container?.props?.__smartTemplateSchema).toBe(2)
    expect([upgraded?.type, upgraded?.props]).toEqual([type, props])
  }
  expect(upgradeVisualUICGAlbumDocument(document)).toBe(document)
})
