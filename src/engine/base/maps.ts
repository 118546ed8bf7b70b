interface KeyedStore<Key, Value> {
  get(key: Key): Value | undefined
  set(key: Key, value: Value): unknown
}

/** The entry of a `Map` or `WeakMap`, made and kept on first use. */
export function getOrCreate<Key, Value>(
  store: KeyedStore<Key, Value>,
  key: NoInfer<Key>,
  create: () => NoInfer<Value>,
): Value {
  const known = store.get(key)
  if (known !== undefined) return known
  const created = create()
  store.set(key, created)
  return created
}

/** Like `getOrCreate` for a map of at most `limit` entries, from which the least recently used one is dropped. */
export function getOrCreateRecent<Key, Value>(
  cache: Map<Key, Value>,
  limit: number,
  key: NoInfer<Key>,
  create: () => NoInfer<Value>,
): Value {
  const value = cache.get(key) ?? create()
  cache.delete(key)
  cache.set(key, value)
  for (const oldest of cache.keys()) {
    if (cache.size <= limit) break
    cache.delete(oldest)
  }
  return value
}
