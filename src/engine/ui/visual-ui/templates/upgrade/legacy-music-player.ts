/*
 * Recognises a stored music player that still equals the legacy tree in size, number, order and
 * content of its children. One difference in any child is enough to treat the player as edited.
 */
import { deepEqual } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
  visualUISubTemplateKind,
  visualUISubTemplateRole,
} from '../../document/template-markers'
import { LEGACY_MUSIC_PLAYER_TREE } from '../trees/music'
import { rectOf, type TemplatePart } from '../trees/part'

/**
 * An earlier place of the toggle button, accepted as equal to the one in the legacy tree.
 */
const EARLIER_TOGGLE_RECT = rectOf([249, 250, 62, 62])

function isUntouched(child: VisualUIElement | undefined, { role, ...part }: TemplatePart): boolean {
  if (!child) return false
  // Ids are dropped because the tree has none. A missing anchor counts as `c` and missing events
  // as an empty object; any other stored key, such as `hidden: true`, makes the comparison fail.
  const { id: _id, selectorId: _selectorId, anchor = 'c', events = {}, ...stored } = child
  const earlierToggle = visualUISubTemplateRole(child) === 'player-toggle' && deepEqual(child.rect, EARLIER_TOGGLE_RECT)
  // Stored elements keep their role inside props, so the part's role is moved there before
  // comparing.
  return deepEqual(
    { ...stored, anchor, events, rect: earlierToggle ? part.rect : child.rect },
    { ...part, anchor: 'c', events: {}, props: { ...part.props, [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: role } },
  )
}

/** Whether a container is the player that earlier versions generated, without any edit of the author's. */
export function isLegacyDefaultVisualUIMusicPlayerTemplate(container: VisualUIElement): boolean {
  const { rect, children = [] } = container
  return (
    visualUISubTemplateKind(container) === 'music-player' &&
    rect.w === 560 &&
    rect.h === 340 &&
    children.length === LEGACY_MUSIC_PLAYER_TREE.length &&
    LEGACY_MUSIC_PLAYER_TREE.every((part, index) => isUntouched(children[index], part))
  )
}
