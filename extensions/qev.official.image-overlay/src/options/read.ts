// A block's parameters may hold anything. These readers never fail.

/** Only a finite number counts; a numeral in a text does not. */
export function clampNumber(value: unknown, fallback: number, min: number, max: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return fallback
  return Math.min(max, Math.max(min, value))
}

export function enumValue<Name extends string>(value: unknown, names: readonly Name[], fallback: Name): Name {
  return names.find((name) => name === value) ?? fallback
}

export function asTrimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}
