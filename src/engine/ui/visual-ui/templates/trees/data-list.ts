/*
 * Holds the default trees of a data list: a row, a card, a picture row and a pager. The small
 * helpers give the three entry trees a shared look, and their texts and pictures are tokens that
 * are filled in for each item. Rectangles are [x, y, width, height] in the tree's own pixels.
 */
import { PAGE_LABEL_TEXT } from './navigation'
import { buttonPart, part, type RectRow, textPart } from './part'

const surface = (name: string, rect: RectRow) =>
  part('rect', name, 'surface', rect, {
    fill: 'rgba(120, 150, 180, 0.07)',
    borderColor: 'rgba(150, 180, 210, 0.12)',
    borderWidth: 1,
    radius: 8,
  })

/**
 * The radius of 7 is the surface's 8 less its 1 px border, so the corners run parallel when the
 * picture is inset by 1.
 */
const image = (name: string, rect: RectRow) =>
  part('image', name, 'image', rect, { radius: 7 }, { asset: '{{item.image}}', fit: 'cover' })

const title = (name: string, rect: RectRow, fontSize: number) =>
  textPart(name, 'title', rect, '{{item.title}}', { fontSize, color: 'rgba(245,245,247,0.9)', textAlign: 'left' })

const subtitle = (name: string, rect: RectRow, fontSize: number) =>
  textPart(name, 'subtitle', rect, '{{item.subtitle}}', { fontSize, color: 'rgba(245,245,247,0.5)', textAlign: 'left' })

export const DATA_LIST_ROW_TREE = [
  surface('列表项背景', [0, 0, 520, 72]),
  title('列表项标题', [14, 10, 492, 26], 15),
  subtitle('列表项副文字', [14, 39, 492, 22], 13),
]

/**
 * The picture ends at y 209 and the text bar starts at 208, so they overlap by 1 px and no gap
 * shows. The bar ends at 279, just inside the bottom border of the 280 px card.
 */
export const DATA_LIST_CARD_TREE = [
  surface('网格项背景', [0, 0, 240, 280]),
  image('网格项图片', [1, 1, 238, 208]),
  part('rect', '文字栏背景', 'content-surface', [1, 208, 238, 71], {
    fill: 'rgba(10, 18, 28, 0.82)',
    borderColor: 'rgba(245,245,247,0.12)',
    borderWidth: 1,
  }),
  title('网格项标题', [10, 216, 220, 25], 14),
  subtitle('网格项副文字', [10, 246, 220, 22], 12),
]

export const DATA_LIST_MEDIA_TREE = [
  surface('图文列表项背景', [0, 0, 520, 112]),
  image('图文列表项图片', [1, 1, 148, 110]),
  title('图文列表项标题', [164, 24, 340, 28], 15),
  subtitle('图文列表项副文字', [164, 61, 340, 24], 13),
]

const pagerButtonStyle = {
  fill: 'rgba(120,150,180,0.06)',
  borderColor: 'rgba(150,180,210,0.16)',
  borderWidth: 1,
  radius: 8,
  fontSize: 18,
  color: 'rgba(220,232,242,0.85)',
}

/**
 * The label spans x 62 to 154, which leaves 18 px to the button on either side.
 */
export const DATA_LIST_PAGER_TREE = [
  buttonPart('上一页按钮', 'pagination-previous', [0, 5, 44, 30], '‹', pagerButtonStyle),
  textPart('页码', 'pagination-label', [62, 5, 92, 30], PAGE_LABEL_TEXT, {
    fontSize: 15,
    color: 'rgba(245,245,247,0.75)',
    letterSpacing: 2,
    textAlign: 'center',
  }),
  buttonPart('下一页按钮', 'pagination-next', [172, 5, 44, 30], '›', pagerButtonStyle),
]
