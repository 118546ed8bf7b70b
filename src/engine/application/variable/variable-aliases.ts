/** The earlier names of renamed variables, so that old saves and scripts keep working. */
export class VariableAliases {
  private readonly targets = new Map<string, string>()

  resolve(name: string): string {
    if (!this.targets.has(name)) return name
    const visited = new Set<string>()
    let current = name
    for (let next: string | undefined = name; next !== undefined && !visited.has(next); next = this.targets.get(next)) {
      visited.add(next)
      current = next
    }
    return current
  }

  /** Returns the canonical name that the alias now stands for, or undefined when it would stand for itself. */
  register(alias: string, currentName: string): string | undefined {
    const previousTarget = this.resolve(alias)
    const siblings = [...this.targets.keys()].filter((name) => this.resolve(name) === previousTarget)
    this.cutChain(currentName, alias)

    const target = this.resolve(currentName)
    if (target === alias) return undefined
    for (const name of [alias, ...siblings]) {
      if (name !== target) this.targets.set(name, target)
    }
    return target
  }

  clear(): void {
    this.targets.clear()
  }

  /** A variable renamed back to an earlier name would otherwise close a cycle. */
  private cutChain(from: string, to: string): void {
    const walked = new Set<string>()
    let name: string | undefined = from
    while (name !== undefined && name !== to && !walked.has(name)) {
      walked.add(name)
      name = this.targets.get(name)
    }
    if (name !== to) return
    for (const link of walked) this.targets.delete(link)
  }
}
