const EDITABLE_SELECTOR =
  'input, textarea, select, [contenteditable=""], [contenteditable="true"], [contenteditable="plaintext-only"]'

function isEditableNode(node: EventTarget | null): boolean {
  if (!(node instanceof Node)) return false
  const element = node instanceof Element ? node : node.parentElement
  return element?.closest(EDITABLE_SELECTOR) != null
}

/** Players click fast and drag by accident; only fields may show a selection. Returns the remover. */
export function suppressGameTextSelection(root: HTMLElement): () => void {
  const onSelectStart = (event: Event) => {
    if (!isEditableNode(event.target)) event.preventDefault()
  }
  const onMouseUp = () => {
    const selection = root.ownerDocument.getSelection()
    if (!selection || selection.isCollapsed || !root.contains(selection.anchorNode)) return
    if (!isEditableNode(selection.anchorNode) && !isEditableNode(selection.focusNode)) selection.removeAllRanges()
  }
  root.addEventListener('selectstart', onSelectStart, true)
  root.addEventListener('mouseup', onMouseUp, true)
  return () => {
    root.removeEventListener('selectstart', onSelectStart, true)
    root.removeEventListener('mouseup', onMouseUp, true)
  }
}
