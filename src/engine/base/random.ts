export function getRandomNumber(min: number, max: number, whole = false): number {
  const offset = Math.random() * (max - min)
  return min + (whole ? Math.round(offset) : offset)
}

/** @public For effects that a host adds. */
export function randomIn<Item>(list: readonly Item[]): Item | undefined {
  return list[Math.floor(Math.random() * list.length)]
}
