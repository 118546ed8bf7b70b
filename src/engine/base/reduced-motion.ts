function query(): MediaQueryList | null {
  return typeof matchMedia === 'function' ? matchMedia('(prefers-reduced-motion: reduce)') : null
}

export function prefersReducedMotion(): boolean {
  return query()?.matches ?? false
}

/** Returns the remover. */
export function watchReducedMotion(listener: (reduced: boolean) => void): () => void {
  const list = query()
  const report = (event: MediaQueryListEvent) => listener(event.matches)
  list?.addEventListener('change', report)
  return () => list?.removeEventListener('change', report)
}
