import type { VisualUIHost } from '@engine/types/visual-ui-runtime'
import { useCallback, useSyncExternalStore } from 'react'
import { containsDialogueVariableToken, resolveDialogueVariableText } from '../../text/variable-references'

/** The text with its `{{variable}}` references filled in. A text without any does not listen to the variables. */
export function useResolvedText(host: VisualUIHost, text: string): string {
  const subscribe = useCallback(
    (onChange: () => void) => (containsDialogueVariableToken(text) ? host.subscribeVariables(onChange) : () => {}),
    [host, text],
  )
  return useSyncExternalStore(subscribe, () => resolveDialogueVariableText(text, (name) => host.getVariable(name)))
}
