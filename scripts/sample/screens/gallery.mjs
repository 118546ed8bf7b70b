import { buttonPart, element, LARGE, NORMAL, part, template, textPart } from './elements.mjs'
import { BODY, menu } from './menus.mjs'

/**
 * @import { VisualUIDocument } from '@engine/types/visual-ui'
 * @import { Box, Look, Size } from './elements.mjs'
 */

const SHELL = 'ext:qev.internal.default-shell'
const TABS_HEIGHT = 100
/** @type {Box} */
const LIST = [BODY.x, BODY.y + TABS_HEIGHT + 20, BODY.w, BODY.h - TABS_HEIGHT - 20]
const GAP = 24
const PICTURE = /** @type {Size} */ ([(LIST[2] - GAP) / 2, (LIST[3] - GAP) / 2])
const TRACK = /** @type {Size} */ ([1126, 112])
const PLAYER = /** @type {Size} */ ([582, LIST[3]])

/** @type {(look: Look) => VisualUIDocument} The pictures two by two, since there are few, and the music. */
export function gallery(look) {
  const [w, h] = PICTURE
  const centred = { textAlign: 'center' }
  return menu(look, '鉴赏', [
    element('tabs', 'tabs', [BODY.x, BODY.y, 900, TABS_HEIGHT], {
      style: { fontFamily: look.font, fontSize: NORMAL, ...look.tabs },
      props: { tabs: ['风景', '音乐'], activeIndex: 0, barHeight: TABS_HEIGHT, ...look.tabsProps },
    }),
    element('pictures', 'cg-gallery', LIST, {
      tab: { of: 'tabs', index: 0 },
      style: { fontFamily: look.font, fontSize: NORMAL, radius: look.card.radius },
      props: {
        sharedSource: `${SHELL}.unlockedShared`,
        slotSource: `${SHELL}.unlockedSlot`,
        showCharacterTabs: false,
        cols: 2,
        rows: 2,
        gap: GAP,
        accentColor: look.accent,
        detailBackdropColor: '#05060f',
        emptyText: '走过的地方会留在这里',
      },
      children: [
        template('cg-item', 2, PICTURE, {
          surface: part([0, 0, w, h], 'rect', look.card),
          'cg-image': part([2, 2, w - 4, h - 4], 'cg-album', { radius: look.card.radius }, { fit: 'cover' }),
          'cg-title': textPart(look, [24, h - 72, w - 48, 60], '{{item.title}}', {
            fontSize: NORMAL,
            customCss: 'text-shadow: 0 2px 10px rgba(5, 6, 15, 0.9);',
          }),
        }),
        template('cg-detail', 2, [1920, 1080], {
          'cg-detail-image': part([120, 148, 1680, 900], 'cg-album', { radius: look.card.radius }, { fit: 'contain' }),
          'cg-detail-title': textPart(look, [120, 36, 1400, 96], '{{item.title}}', { fontSize: LARGE }),
          'cg-detail-close': buttonPart(look, [1704, 32, 104, 104], '×', { fontSize: LARGE }),
        }),
      ],
    }),
    element('music', 'music-gallery', LIST, {
      tab: { of: 'tabs', index: 1 },
      style: { fontFamily: look.font, fontSize: NORMAL, radius: look.card.radius },
      props: {
        sharedSource: `${SHELL}.unlockedMusicShared`,
        slotSource: `${SHELL}.unlockedMusicSlot`,
        accentColor: look.accent,
        emptyText: '听过的音乐会留在这里',
      },
      children: [
        template('music-item', 1, TRACK, {
          surface: part([0, 0, ...TRACK], 'rect', look.card),
          'track-title': textPart(look, [32, 6, 860, 100], '{{track.title}}', { fontSize: NORMAL }),
          'track-status': textPart(look, [912, 6, 180, 100], '{{track.status}}', { ...centred, color: look.accent }),
        }),
        template('music-player', 1, PLAYER, {
          surface: part([0, 0, ...PLAYER], 'rect', look.card),
          'player-title': textPart(look, [36, 190, PLAYER[0] - 72, 80], '{{track.title}}', {
            ...centred,
            fontSize: 46,
          }),
          'player-description': textPart(look, [36, 276, PLAYER[0] - 72, 80], '{{track.description}}', {
            ...centred,
            color: look.muted,
          }),
          'player-previous': buttonPart(look, [56, 410, 124, 124], '↤', { fontSize: LARGE, radius: 999 }),
          'player-toggle': buttonPart(look, [216, 400, 144, 144], '{{player.toggle}}', {
            ...look.mainButton,
            fontSize: LARGE,
            radius: 999,
          }),
          'player-next': buttonPart(look, [396, 410, 124, 124], '↦', { fontSize: LARGE, radius: 999 }),
        }),
      ],
    }),
  ])
}
