import { withAssetTimeout } from './timeout'

const LINK_ID = 'qev-runtime-fonts-css'

/** Links the project's generated font sheet. The page has one such link, which a later call points elsewhere. */
export function injectRuntimeFontsCss(
  assetsUrl: string,
  { cssFile = 'fonts.css', cacheKey }: { cssFile?: string; cacheKey?: string } = {},
): void {
  if (!assetsUrl || typeof document === 'undefined') return
  const base = assetsUrl.endsWith('/') ? assetsUrl : `${assetsUrl}/`
  const query = cacheKey ? `?v=${encodeURIComponent(cacheKey)}` : ''
  const link = document.getElementById(LINK_ID) ?? Object.assign(appendLink(), { id: LINK_ID })
  link.setAttribute('href', base + cssFile + query)
}

/**
 * Browsers never request a font face again once it has failed; the same sheet under a new address makes new faces.
 * The old sheet stays until the new one has arrived, and for good if it does not. Never rejects.
 */
export async function reloadRuntimeFontsCss(): Promise<void> {
  const href = document.getElementById(LINK_ID)?.getAttribute('href')
  if (!href) return
  const address = new URL(href, document.baseURI)
  address.searchParams.set('retry', String(Date.now()))
  const link = appendLink()
  const loaded = new Promise((onload, onerror) => Object.assign(link, { onload, onerror, href: address.href }))
  try {
    await withAssetTimeout(loaded, `Font sheet timed out: ${address}`)
    document.getElementById(LINK_ID)?.remove()
    link.id = LINK_ID
  } catch {
    link.remove()
  }
}

function appendLink(): HTMLLinkElement {
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  return document.head.appendChild(link)
}
