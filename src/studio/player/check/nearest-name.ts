/** More than this share of a name's letters wrong, and it is another name instead of a misspelt one. */
const MISSPELT_SHARE = 0.4

/** Nobody spells the ids that an editor makes by the thousand, and comparing them all would hold up the page. */
const LONGEST_LIST = 500

/** The known name that was probably meant. */
export function nearestName(name: string, known: readonly string[]): string | undefined {
  if (known.length > LONGEST_LIST) return undefined
  const typed = name.trim().toLowerCase()
  let nearest: string | undefined
  let least = Math.ceil(typed.length * MISSPELT_SHARE) + 1
  for (const candidate of known) {
    const distance = editDistance(typed, candidate.toLowerCase())
    if (distance >= least) continue
    least = distance
    nearest = candidate
  }
  return nearest
}

/** How many letters have to be typed, left out or replaced to get from one text to the other. */
function editDistance(from: string, to: string): number {
  let row = Array.from({ length: to.length + 1 }, (_, index) => index)
  for (const [line, letter] of [...from].entries()) {
    const next = [line + 1]
    for (let column = 1; column <= to.length; column++) {
      const replaced = (row[column - 1] ?? 0) + (letter === to[column - 1] ? 0 : 1)
      next.push(Math.min(replaced, (row[column] ?? 0) + 1, (next[column - 1] ?? 0) + 1))
    }
    row = next
  }
  return row[to.length] ?? 0
}
