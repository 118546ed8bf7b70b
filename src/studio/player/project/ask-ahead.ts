import { isLocalUrl } from '@engine/base/local-url'

/** Lets a file travel that code will soon ask for with `fetch`, and that is ready to use only later. */
export function askAhead(href: string): void {
  if (isLocalUrl(href)) return
  // `fetch` gets an answer that was asked for in the same way.
  const link = Object.assign(document.createElement('link'), { rel: 'preload', as: 'fetch', href })
  link.crossOrigin = 'anonymous'
  document.head.append(link)
  link.onload = link.onerror = () => link.remove()
}
