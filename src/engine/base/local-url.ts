const LOCAL_SCHEME = 'local://'

/** The file path behind a "local://" address. A Windows path loses the slash before its drive letter. */
export function fromLocalUrl(url: string): string {
  return decodeURIComponent(url.slice(LOCAL_SCHEME.length)).replace(/^\/(?=[a-z]:)/i, '')
}

export function isLocalUrl(url: string): boolean {
  return url.startsWith(LOCAL_SCHEME)
}
