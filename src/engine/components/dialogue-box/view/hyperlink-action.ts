/*
 * Turns the payload of a dialogue link into a checked action and carries it out. Decoding yields
 * null for whatever is malformed, and running such a payload does nothing. An external address
 * goes to the host's adapter, the other two kinds to extensions.
 */
import { normalizeExternalHttpUrl } from '@engine/application/host/external-url'
import { unlessFailing } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { readRecord, readTrimmed } from '@engine/content/read'
import { type QEVEngine, QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import { EXTENSION_BLOCK_HOST_KEY, UI_EXTENSION_HOST_KEY } from '@engine/types/extension'

export const hyperlinkLog = createLogger('[dialogue-hyperlink]')

/** An extension's id and the name of its method. */
const METHOD_TARGET = /^[^\s/]+\/[^\s/]+$/

type DialogueHyperlinkAction =
  | { type: 'external'; url: string }
  | { type: 'ui'; target: string }
  | { type: 'method'; target: string; paramsJson: string }

/**
 * Builds a new object from the fields it has checked, so extra fields in the payload are dropped.
 */
function normalizeDialogueHyperlinkAction(value: unknown): DialogueHyperlinkAction | null {
  const { type, url, target: givenTarget, paramsJson = '{}' } = readRecord(value)
  const target = readTrimmed(givenTarget)
  if (type === 'external' && typeof url === 'string') {
    // An address the normalizer throws on gives null instead of an error.
    return unlessFailing(() => ({ type, url: normalizeExternalHttpUrl(url) })) ?? null
  }
  if (type === 'ui' && target) return { type, target }
  // "notes/open" passes, while "a/", "a/b/c" and "a b/c" do not.
  if (type === 'method' && METHOD_TARGET.test(target) && typeof paramsJson === 'string') {
    // Parsed here only as a test. The text itself is kept and parsed again when the action runs,
    // which therefore cannot fail on bad JSON.
    return isRecord(unlessFailing(() => JSON.parse(paramsJson))) ? { type, target, paramsJson } : null
  }
  return null
}

/** A payload is the action's JSON, URI-encoded. */
export function decodeDialogueHyperlinkAction(payload: string): DialogueHyperlinkAction | null {
  // Broken encoding and broken JSON end the same way, as a value that matches no action type.
  return normalizeDialogueHyperlinkAction(unlessFailing(() => JSON.parse(decodeURIComponent(payload))))
}

export async function runDialogueHyperlinkAction(engine: QEVEngine, payload: string): Promise<void> {
  const action = decodeDialogueHyperlinkAction(payload)
  if (!action) return
  // Comes before the lock check, so an external link also opens during a performance.
  if (action.type === 'external') {
    await engine.getAdapter(QEVEngineAdapters.ExternalUrl)?.openExternal(action.url)
  } else if (engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isPerformanceInputLocked()) {
    hyperlinkLog.warn(`演出进行中，已忽略对白超链接动作 ${action.type}: ${action.target}`)
  } else if (action.type === 'ui') {
    // If no such extension is registered, the link does nothing.
    await engine.getExtension(UI_EXTENSION_HOST_KEY)?.open(action.target, {}, {}, true)
  } else {
    await engine.getExtension(EXTENSION_BLOCK_HOST_KEY)?.run(action.target, JSON.parse(action.paramsJson), 'run')
  }
}
