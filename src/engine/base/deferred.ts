export interface Deferred<Value> {
  promise: Promise<Value>
  resolve(value: Value): void
}

/** A promise that is settled from outside. Older web views lack `Promise.withResolvers`. */
export function createDeferred<Value = void>(): Deferred<Value> {
  let resolve: (value: Value) => void = () => {}
  const promise = new Promise<Value>((settle) => {
    resolve = settle
  })
  return { promise, resolve }
}
