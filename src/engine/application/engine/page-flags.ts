/** Reads a flag of the page address and removes it there, so that reloading the page does not repeat it. */
export function takePageFlag(name: 'archiveID' | 'restartFromMenu'): string | null {
  if (typeof location === 'undefined') return null
  const address = new URL(location.href)
  const value = address.searchParams.get(name)
  if (value === null) return null
  address.searchParams.delete(name)
  history.replaceState(history.state, document.title, address)
  return value
}
