type Amounts = Readonly<Record<string, number>>

/** The amount of a key, 0 when missing. Authors choose item ids, so an id such as "constructor" must find nothing. */
export function amountOf(amounts: Amounts, key: string): number {
  return (Object.hasOwn(amounts, key) && amounts[key]) || 0
}

export function addAmounts<Total extends Amounts>(total: Total, changes: Amounts): Total {
  const sums = Object.entries(changes).map(([key, change]) => [key, amountOf(total, key) + change])
  return { ...total, ...Object.fromEntries(sums) }
}
