/** A seeded source of chance: the same seed always gives the same story. */
export class Dice {
  private state: number

  constructor(seed: number) {
    this.state = Math.imul(seed, 0x9e3779b1)
  }

  /** From 0 to `sides - 1`. */
  roll(sides: number): number {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) % sides
  }

  oneIn(count: number): boolean {
    return this.roll(count) === 0
  }

  pick<const Item>(items: readonly Item[]): Item {
    return items[this.roll(items.length)] as Item
  }

  /** From `least` to `most` items. */
  some<Item>(least: number, most: number, make: (index: number) => Item): Item[] {
    return Array.from({ length: least + this.roll(most - least + 1) }, (_, index) => make(index))
  }
}
