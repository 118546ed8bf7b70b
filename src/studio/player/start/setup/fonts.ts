const LINK_ID = 'qev-runtime-fonts-css'

/** Links the project's generated font sheet. The page has one such link, which a later call points elsewhere. */
export function injectRuntimeFontsCss(
  assetsUrl: string,
  { cssFile = 'fonts.css', cacheKey }: { cssFile?: string; cacheKey?: string } = {},
): void {
  if (!assetsUrl || typeof document === 'undefined') return
  const base = assetsUrl.endsWith('/') ? assetsUrl : `${assetsUrl}/`
  const query = cacheKey ? `?v=${encodeURIComponent(cacheKey)}` : ''
  const link = document.getElementById(LINK_ID) ?? appendLink()
  link.setAttribute('href', base + cssFile + query)
}

function appendLink(): HTMLLinkElement {
  const link = document.createElement('link')
  link.id = LINK_ID
  link.rel = 'stylesheet'
  return document.head.appendChild(link)
}
