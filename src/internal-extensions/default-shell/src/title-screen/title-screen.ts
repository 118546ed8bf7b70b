/*
 * Registers the title screen for the Title system slot and leaves all drawing to
 * `TitleScreenView`, without props.
 */
import { Extension, extension, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { TITLE_SCREEN_ID, TitleScreenView } from '../unopened-views/views'

@extension({ id: TITLE_SCREEN_ID, label: '标题画面', exposeUI: false, supportsSlot: INTERNAL_SYSTEM_SLOT.Title })
export class TitleScreen extends Extension {
  override render() {
    return { component: TitleScreenView, props: {} }
  }
}
