import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { expect, test } from 'vitest'
import { baseDocumentOfFile } from '../data/base-documents'
import { migrateCampusNotesPage } from './campus-notes-migrations'

const LEGACY_CSS =
  '& > div { justify-content: flex-start; padding-left: 30px; } border-bottom: 2px dotted #999; clip-path: polygon(1% 10%, 98% 0, 100% 90%, 3% 100%); &:hover { color: red; transform: translateX(8px) }'

function element(id: string, place: RectRow, more: Partial<VisualUIElement> = {}): VisualUIElement {
  return { id, type: 'button', rect: rectOf(place), ...more }
}

function page(...elements: VisualUIElement[]): VisualUIDocument {
  return { version: 2, canvas: { width: 1920, height: 1080 }, elements }
}

const START = element('menu-start', [1, 2, 3, 4], { anchor: 'tl', style: { color: 'navy' } })
const SETTINGS = page(element('new-settings', [0, 0, 1, 1]))
const CAMPUS_NOTES = {
  getDocument: (file: string) => (file === 'title-screen' ? page(START) : SETTINGS),
  getMessageDocument: () => baseDocumentOfFile('message-box'),
}
const migrate = (stored: VisualUIDocument) => migrateCampusNotesPage(stored, stored, CAMPUS_NOTES).elements

test('menu items in the old look take the current one, and their place unless the author moved them', () => {
  const legacy = element('menu-start', [390, 485, 460, 72], { anchor: 'c', style: { customCss: LEGACY_CSS } })
  const moved = { ...legacy, rect: { ...legacy.rect, x: 391 } }
  const restyled = { ...legacy, style: { customCss: 'color: red' } }
  expect(migrate(page(legacy))).toEqual([START])
  expect(migrate(page(moved))).toEqual([{ ...moved, style: START.style }])
  expect(migrate(page(restyled))).toEqual([restyled])
})

const LEGACY_SETTINGS = [
  element('settings-tabs', [566, 124, 760, 68]),
  element('vol-card', [190, 305, 720, 208]),
  element('campus-vol-bgm-card', [970, 305, 720, 208]),
  element('campus-vol-se-card', [190, 555, 720, 208]),
  element('campus-vol-voice-card', [970, 555, 720, 208]),
  element('reset-btn', [330, 914, 330, 72], { events: { onClick: { type: 'config.reset' } } }),
  element('button-mrvvgpma-1', [795, 914, 330, 72], { events: { onClick: { type: 'system.exit' } } }),
  element('button-mrvvhi2h-2', [1260, 914, 330, 72], { events: { onClick: { type: 'system.openSlot' } } }),
  ...['master', 'bgm', 'se', 'voice'].map((name) =>
    element(`vol-${name}-slider`, [0, 0, 1, 1], { props: { bind: `${name}Volume` } }),
  ),
]

test('the old settings page is replaced whole, but not when its author changed it', () => {
  expect(migrate(page(...LEGACY_SETTINGS))).toBe(SETTINGS.elements)
  const [tabs = START, ...others] = LEGACY_SETTINGS
  const changed = [
    [{ ...tabs, rect: { ...tabs.rect, y: 125 } }, ...others],
    [...LEGACY_SETTINGS.slice(0, -1), element('vol-voice-slider', [0, 0, 1, 1], { props: { bind: 'other' } })],
    [...LEGACY_SETTINGS, element('campus-volume-master', [0, 0, 1, 1])],
  ]
  for (const elements of changed) expect(migrate(page(...elements))).toEqual(elements)
})
