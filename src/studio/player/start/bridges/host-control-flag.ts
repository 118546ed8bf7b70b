/** Whether the page's address asks that the embedding window may drive playback. */
export function isHostControlEnabled(search: string = location.search): boolean {
  return new URLSearchParams(search).get('hostControl') === '1'
}
