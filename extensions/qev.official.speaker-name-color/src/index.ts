/*
 * Colours speaker names and dialogue text by the project's palette. Registration installs one
 * style hook per engine, and the hook leaves the decision for a line to resolveDialogueStyle.
 */
import { type EngineSDKContext, Extension, extension } from '@qev-studio/sdk'
import { resolveDialogueStyle } from './palette'
import { PALETTE_SETTINGS } from './settings'

export { default as manifest } from '../extension.json'

/** The remover of the hook on each engine, so that a second registration replaces the first. */
const registered = new WeakMap<object, () => void>()

@extension({ id: 'speaker-name-color', label: '角色名字和对话主题色' })
export class SpeakerNameColor extends Extension {
  static override settings = PALETTE_SETTINGS

  static override onRegister(context: EngineSDKContext): void {
    const { application } = context.getHost()
    registered.get(application)?.()
    const themeColorOf = (characterId: string) => context.character.get(characterId)?.themeColor?.fg
    // The palette is read inside the hook, on each call, and not once at registration. The theme
    // colour is looked up only when a row matches the character.
    const removeHook = context.dialogue.useStyle(({ characterId }) =>
      resolveDialogueStyle(context.settings.get('palette'), characterId, themeColorOf),
    )
    registered.set(application, removeHook)
  }
}
