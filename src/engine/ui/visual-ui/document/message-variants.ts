import { keysOf } from '@engine/base/records'
import type { MessageMode } from '@engine/types/system-slots'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { makeVisualUIBinding, visualUIBindingName } from './names'

/** What spring-book's page says beside its own question, which is whether to return to the title. */
export const SPRING_BOOK_QUESTION = {
  description: '返回后可从最近的存档继续游戏。',
  confirmText: '返回标题',
  cancelText: '留在这里',
}

/** A message box may have a document of its own for each mode, named by the plain one's name and this suffix. */
const MESSAGE_VARIANT_SUFFIX: Readonly<Record<MessageMode, string>> = { alert: '--alert', confirm: '--confirm' }

function visualUIMessageVariantName(baseName: string, mode: MessageMode): string {
  return baseName + MESSAGE_VARIANT_SUFFIX[mode]
}

/** Only documents have variants: any other binding comes back as it is. */
export function visualUIMessageVariantBinding(binding: string, mode: MessageMode): string {
  const name = visualUIBindingName(binding)
  return name ? makeVisualUIBinding(visualUIMessageVariantName(name, mode)) : binding
}

export function parseVisualUIMessageVariantName(
  fileName: string,
): { baseFileName: string; mode: MessageMode } | undefined {
  const mode = keysOf(MESSAGE_VARIANT_SUFFIX).find((mode) => fileName.endsWith(MESSAGE_VARIANT_SUFFIX[mode]))
  if (!mode) return undefined
  const baseFileName = fileName.slice(0, -MESSAGE_VARIANT_SUFFIX[mode].length)
  return baseFileName ? { baseFileName, mode } : undefined
}

/** A copy of a document, or of one of its baselines, in which every message box has the given mode. */
export function enforceVisualUIMessageMode<Holder extends { elements: VisualUIElement[] }>(
  document: Holder,
  mode: MessageMode,
): Holder {
  return { ...document, elements: document.elements.map((element) => withMode(element, mode)) }
}

function withMode(element: VisualUIElement, mode: MessageMode): VisualUIElement {
  const copy = { ...element }
  if (element.type === 'message-box') copy.props = { ...element.props, mode }
  if (element.children) copy.children = element.children.map((child) => withMode(child, mode))
  return copy
}
