/** The browser writes every address of a rule in this form. Those with a scheme or into the page need no base. */
const RELATIVE_ADDRESS = /url\("(?![a-z][a-z\d+.-]*:|#)([^"\\]+)"\)/gi

/**
 * The capture's copy of the page fetches its linked sheets anew, and the library does not wait for them. Drawn without
 * them, the layers stack back to front. Each sheet that has not arrived gives way to the rules the page already has.
 */
export function inlineLateStyleSheets(page: Document, clonedDocument: Document): void {
  for (const link of clonedDocument.querySelectorAll<HTMLLinkElement>('link[rel~="stylesheet"]')) {
    if (readRules(link.sheet).length > 0) continue
    const rules = readRules([...page.styleSheets].find(({ href }) => href === link.href))
    if (rules.length === 0) continue
    const style = clonedDocument.createElement('style')
    style.media = link.media
    style.textContent = rules
      .map(({ cssText }) => cssText)
      .join('\n')
      .replace(RELATIVE_ADDRESS, (_, address: string) => `url("${new URL(address, link.href)}")`)
    link.replaceWith(style)
  }
}

function readRules(sheet: CSSStyleSheet | null | undefined): CSSRule[] {
  try {
    return [...(sheet?.cssRules ?? [])]
  } catch {
    // A sheet that failed to load, or one of another origin, keeps its rules to itself.
    return []
  }
}
