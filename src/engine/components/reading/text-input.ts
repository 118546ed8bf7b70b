import { focusEngineElement } from '@engine/application/input/focus'
import { yieldToEventLoop } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction, KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ReadText } from './read-text'

/** What the player can do with a text beside advancing it. */
type TextActions = Partial<Record<BuiltinInputAction, () => void>>

/** Answers the input of the text's channel, which must be registered. Returns the remover. */
export function listenForTextInput(text: ReadText, others: TextActions): () => void {
  const input = text.engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  const advance = createAdvancePress(text)
  const actions = Object.entries({ [BuiltinInputAction.Advance]: advance, ...others })
  const handle = (key: string) => {
    const [, act] = actions.find(([action]) => input.getActiveKeysForAction(action).includes(key)) ?? []
    // Under a choice the text cannot move on, but the player who has hidden it gets it back.
    const isShownAgain = act === advance && text.isHidden() && input.getCurrentChannel() === 'modal'
    if (isShownAgain) void text.advance()
    else if (takesInput(text)) void act?.()
  }
  const removers = [
    input.on(text.channel, 'mousedown', () => handle('mousedown')),
    input.on(text.channel, 'contextmenu', () => handle('contextmenu')),
    input.on(text.channel, 'keydown', handle),
    text.watch('hidden', () => text.isHidden() && takeHiddenFocus(text)),
  ]
  return () => {
    for (const remove of removers) remove?.()
  }
}

/**
 * The toolbar, and what the style draws beside the text, are hidden with it. A button there, perhaps the one that hid
 * them, would keep the keyboard or drop it where the game hears no keys. An open modal takes it back by itself.
 */
function takeHiddenFocus({ engine, channel }: ReadText): void {
  if (engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).getCurrentChannel() === 'modal') return
  const hidden = `.layer-container.${channel}, [${KEEPS_INPUT_ATTRIBUTE}="press"]`
  if (document.activeElement?.closest(hidden)) focusEngineElement(engine.findRootContainerElement())
}

function takesInput({ engine, channel }: ReadText): boolean {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  // Keys reach the channels of both texts, and only one of the two may act on them.
  if (engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).getCurrentChannel() !== channel) return false
  if (scripting.isPerformanceInputLocked()) return false
  return !scripting.isScriptLockedAutoMode() || scripting.canInterruptScriptAuto()
}

/**
 * The player's advance. A hurried text is whole at once but counts as typing until the next frame, which on a slow
 * device is long enough for another press: that one is kept until the text can take it, and dropped if by
 * then the player may no longer act.
 */
function createAdvancePress(text: ReadText): () => Promise<void> {
  let isHurrying = false
  let hasKeptPress = false

  return async function press() {
    if (text.getStatus() !== ContentUIStatus.Typing || text.isHidden()) return text.advance()
    hasKeptPress = isHurrying
    if (isHurrying) return

    isHurrying = true
    const stopWatching = text.watch('content', () => {
      hasKeptPress = false
    })
    await text.advance()
    isHurrying = false
    // The text's node has yet to pause the script; until then there is nothing to continue.
    if (hasKeptPress) await yieldToEventLoop()
    stopWatching()
    if (!hasKeptPress) return
    hasKeptPress = false
    if (takesInput(text) && !text.isHidden()) await press()
  }
}
