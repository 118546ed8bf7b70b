/**
 * Lets code outside a promise resolve it, by handing out the promise together with its resolve
 * function.
 */
interface Deferred<Value> {
  readonly promise: Promise<Value>
  /** Only the first call counts. */
  resolve(value: Value): void
}

export function createDeferred<Value = void>(): Deferred<Value> {
  let resolve: Deferred<Value>['resolve'] = () => {}
  const promise = new Promise<Value>((settle) => {
    resolve = settle
  })
  return { promise, resolve }
}
