import type { StudioI18nDomBridge } from './page-locale'

/** The texts of an element that a user sees or hears besides its content. */
const TRANSLATABLE_ATTRIBUTES = ['title', 'placeholder', 'aria-label', 'aria-description', 'alt'] as const

/** What the game's author or the player has written, and whole screens of the game. */
const USER_CONTENT = 'data-studio-user-content'
const USER_CONTENT_BOUNDARY_SELECTOR = `[${USER_CONTENT}], [data-visual-ui-root]`

/** "off" leaves a subtree alone; "on" translates the texts below it all the same. */
const SWITCH = 'data-studio-i18n'

const UNTRANSLATED_TAGS: ReadonlySet<string> = new Set(['script', 'style', 'code', 'pre', 'textarea', 'input'])

const CHINESE = /[\u3400-\u9FFF]/

interface RememberedText {
  /** The Chinese text that was found. */
  source: string
  /** What was written in its place. */
  rendered: string
}

type Translate = (text: string) => string

function containsChinese(text: string): boolean {
  return CHINESE.test(text)
}

/** Whether the text node lies in an area that is left alone. The nearest ancestor with a rule decides. */
function isEditableText(node: Node): boolean {
  for (let element = node.parentElement; element; element = element.parentElement) {
    const mode = element.getAttribute(SWITCH)
    if (mode === 'on') return false
    if (mode === 'off' || element.matches(USER_CONTENT_BOUNDARY_SELECTOR)) return true
    if (UNTRANSLATED_TAGS.has(element.localName)) return true
    const editable = element.getAttribute('contenteditable')
    if (editable === '' || editable === 'true') return true
  }
  return false
}

/** Whether the attribute is left alone. */
function isExplicitlyExcluded(element: Element, attribute: string): boolean {
  return (
    element.hasAttribute(`${USER_CONTENT}-${attribute}`) ||
    element.closest(`[${SWITCH}="off"], ${USER_CONTENT_BOUNDARY_SELECTOR}`) !== null
  )
}

function translatePreservingWhitespace(text: string, translate: Translate): string {
  if (!containsChinese(text)) return text
  const core = text.trim()
  const start = text.length - text.trimStart().length
  return text.slice(0, start) + translate(core) + text.slice(start + core.length)
}

/** Translates the Chinese texts of a page where they stand, now and whenever the page changes. */
export function installStudioI18nDomBridge({
  root,
  translate,
}: {
  root: Document
  translate: Translate
}): StudioI18nDomBridge {
  const bridge = new DomBridge(root, translate)
  bridge.refresh()
  return bridge
}

class DomBridge implements StudioI18nDomBridge {
  private texts = new WeakMap<Node, RememberedText>()
  private attributes = new WeakMap<Element, Map<string, RememberedText>>()
  private readonly observer = new MutationObserver((records) => {
    for (const record of records) this.follow(record)
  })

  constructor(
    private readonly root: Document,
    private readonly translate: Translate,
  ) {
    this.observer.observe(root.documentElement, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
      attributeFilter: [...TRANSLATABLE_ATTRIBUTES],
    })
  }

  refresh(): void {
    this.visitSubtree(this.root)
  }

  dispose(): void {
    this.observer.disconnect()
    this.texts = new WeakMap()
    this.attributes = new WeakMap()
  }

  private follow({ type, target, attributeName, addedNodes }: MutationRecord): void {
    if (type === 'characterData') this.visitText(target)
    else if (type === 'childList') for (const node of addedNodes) this.visitSubtree(node)
    else if (target instanceof Element && attributeName) this.visitAttribute(target, attributeName)
  }

  private visitSubtree(top: Node): void {
    if (top.nodeType === Node.TEXT_NODE) {
      this.visitText(top)
      return
    }
    if (top instanceof Element) this.visitAttributes(top)
    const walker = this.root.createTreeWalker(top, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) {
      const node = walker.currentNode
      if (node instanceof Element) this.visitAttributes(node)
      else this.visitText(node)
    }
  }

  private visitText(node: Node): void {
    const current = node.nodeValue ?? ''
    const remembered = this.texts.get(node)
    // Dialogue adds a node for each glyph, so the cheapest test comes first.
    if ((!remembered && !containsChinese(current)) || isEditableText(node)) return
    const next = this.render(current, remembered)
    if (next.rendered === next.source) this.texts.delete(node)
    else this.texts.set(node, next)
    if (next.rendered !== current) node.nodeValue = next.rendered
  }

  private visitAttributes(element: Element): void {
    if (!element.hasAttributes()) return
    // The user's text takes its direction from its own letters, whatever the interface's is.
    if (element.hasAttribute(USER_CONTENT) && !element.hasAttribute('dir')) element.setAttribute('dir', 'auto')
    for (const name of TRANSLATABLE_ATTRIBUTES) this.visitAttribute(element, name)
  }

  private visitAttribute(element: Element, name: string): void {
    const current = element.getAttribute(name)
    if (current === null) return
    const remembered = this.attributes.get(element)?.get(name)
    if ((!remembered && !containsChinese(current)) || isExplicitlyExcluded(element, name)) return
    const next = this.render(current, remembered)
    if (next.rendered === next.source) this.attributes.get(element)?.delete(name)
    else this.memoryOf(element).set(name, next)
    if (next.rendered !== current) element.setAttribute(name, next.rendered)
  }

  private memoryOf(element: Element): Map<string, RememberedText> {
    const memory = this.attributes.get(element) ?? new Map<string, RememberedText>()
    this.attributes.set(element, memory)
    return memory
  }

  /** A text that somebody else has changed since is a new source. Only what differs from its source is remembered. */
  private render(current: string, remembered: RememberedText | undefined): RememberedText {
    const source = remembered?.rendered === current ? remembered.source : current
    return { source, rendered: translatePreservingWhitespace(source, this.translate) }
  }
}
