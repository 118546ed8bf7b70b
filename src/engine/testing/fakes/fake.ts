const doNothing = () => undefined

/** A stand-in with the given members; every other member is a function that does nothing. */
export function fake<Api extends object>(members?: NoInfer<Partial<Api>>): Api
export function fake(members: object = {}): object {
  return new Proxy(members, {
    get: (target, key) =>
      key in target || typeof key === 'symbol' || key === 'then' ? Reflect.get(target, key) : doNothing,
  })
}
