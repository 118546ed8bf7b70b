import type { VisualUIHost } from '@engine/types/visual-ui-runtime'
import { useCallback } from 'react'
import { containsDialogueVariableToken, resolveDialogueVariableText } from '../../text/variable-references'
import { useVariableSnapshot } from './use-variable-snapshot'

/** The text with its `{{variable}}` references filled in. A text without any does not listen to the variables. */
export function useResolvedText(host: VisualUIHost, text: string): string {
  const read = useCallback(() => resolveDialogueVariableText(text, (name) => host.getVariable(name)), [host, text])
  return useVariableSnapshot(containsDialogueVariableToken(text) ? host : undefined, read)
}
