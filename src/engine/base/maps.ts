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
