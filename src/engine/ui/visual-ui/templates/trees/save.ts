/*
 * Defines the default parts of a save slot in two states, filled and empty. Both trees start with
 * the same surface and the same index label, and differ in what follows.
 */
import { buttonPart, part, type TemplatePart, textPart } from './part'
import { mutedStyle, surfaceStyle, titleStyle } from './shared-styles'

/** The save grid knows a slot's delete button by this click action; the button has no role. */
export const SAVE_SLOT_DELETE_ACTION = { type: 'archive.delete' } as const

/**
 * One object sits in both trees, so changing it in place would alter both.
 */
const slotSurface = part('rect', '格子背景', 'surface', [0, 0, 360, 220], surfaceStyle)

const slotIndex = (color: string) =>
  textPart('槽位编号', 'slot-index', [12, 10, 66, 28], '#{{slot.index}}', { ...mutedStyle, color, textAlign: 'center' })

/**
 * The picture is inset by 1 and its radius is 10 - 1 = 9, which leaves the surface's border
 * visible around it. `buttonPart` takes no events, hence the spread around the delete button.
 */
export const SAVE_SLOT_TREE: TemplatePart[] = [
  slotSurface,
  part('image', '存档截图', 'slot-image', [1, 1, 358, 152], { radius: 9 }, { asset: '{{slot.image}}', fit: 'cover' }),
  slotIndex('#eaf1f7'),
  textPart('存档时间', 'slot-time', [14, 162, 332, 22], '{{slot.time}}', { ...mutedStyle, fontSize: 13 }),
  textPart('存档文本', 'slot-text', [14, 188, 332, 22], '{{slot.text}}', mutedStyle),
  {
    ...buttonPart('删除存档按钮', null, [316, 10, 34, 34], '×', {
      fill: 'rgba(9,16,24,.72)',
      borderColor: 'rgba(255,255,255,.42)',
      borderWidth: 1,
      radius: 999,
      color: '#fff',
      fontSize: 20,
    }),
    events: { onClick: SAVE_SLOT_DELETE_ACTION },
  },
]

export const SAVE_EMPTY_SLOT_TREE = [
  slotSurface,
  slotIndex('rgba(245,245,240,0.32)'),
  textPart('空槽提示', 'slot-empty', [20, 84, 320, 38], '空', {
    ...titleStyle,
    color: 'rgba(245,245,240,0.25)',
    textAlign: 'center',
    letterSpacing: 6,
  }),
]
