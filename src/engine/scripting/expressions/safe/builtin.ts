export type Invoke = (args: unknown[]) => unknown

interface BuiltinDescription {
  name: string
  members: ReadonlyMap<string, unknown>
  invoke?: Invoke
  /** What `instanceof` tests against. */
  instanceType?: new (
    ...args: never[]
  ) => unknown
}

// Kept beside the markers, not on them: an expression may enumerate or serialise any value it can hold.
const BUILTIN_META = new WeakMap<object, BuiltinDescription>()

/** Stands in an expression for a global or a function, so that the real one is never handed out. */
class SafeBuiltin {
  toString(): string {
    return `[object ${BUILTIN_META.get(this)?.name ?? 'Builtin'}]`
  }
}

export function describeBuiltin(value: unknown): BuiltinDescription | undefined {
  return value instanceof SafeBuiltin ? BUILTIN_META.get(value) : undefined
}

export function namespace(
  name: string,
  members: Record<string, unknown>,
  behaviour: Pick<BuiltinDescription, 'invoke' | 'instanceType'> = {},
): SafeBuiltin {
  const marker = new SafeBuiltin()
  BUILTIN_META.set(marker, { name, members: new Map(Object.entries(members)), ...behaviour })
  return Object.freeze(marker)
}

export function callable(name: string, invoke: Invoke): SafeBuiltin {
  return namespace(name, {}, { invoke })
}

export function nativeCallable(name: string, native: CallableFunction, receiver?: unknown): SafeBuiltin {
  return callable(name, (args) => Reflect.apply(native, receiver, args))
}

export function pickNativeMembers(ownerName: string, owner: object, names: readonly string[]): Record<string, unknown> {
  return Object.fromEntries(
    names.map((name) => {
      const member: unknown = Reflect.get(owner, name)
      return [name, typeof member === 'function' ? nativeCallable(`${ownerName}.${name}`, member, owner) : member]
    }),
  )
}
