import { useState } from 'react'

/** What the player entered, until the authored value changes. */
export function useDraft<Value>(authored: Value) {
  const [draft, setDraft] = useState({ authored, value: authored })
  if (draft.authored !== authored) setDraft({ authored, value: authored })
  return [draft.value, (value: Value) => setDraft({ authored, value })] as const
}
