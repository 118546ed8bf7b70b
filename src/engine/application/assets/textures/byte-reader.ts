/** Unsigned integers and ASCII tags at given offsets. Whatever lies past the end reads as 0. */
export class ByteReader {
  constructor(
    private readonly bytes: Uint8Array,
    private readonly order: 'big' | 'little' = 'big',
  ) {}

  get length(): number {
    return this.bytes.length
  }

  withOrder(order: 'big' | 'little'): ByteReader {
    return new ByteReader(this.bytes, order)
  }

  byte(offset: number): number {
    return this.bytes[offset] ?? 0
  }

  uint(offset: number, size: 2 | 3 | 4): number {
    let value = 0
    for (let index = 0; index < size; index++) {
      value = value * 256 + this.byte(offset + (this.order === 'big' ? index : size - 1 - index))
    }
    return value
  }

  /** Each character of the tag stands for one byte. */
  has(offset: number, tag: string): boolean {
    return this.tag(offset, tag.length) === tag
  }

  tag(offset: number, length = 4): string {
    return String.fromCharCode(...this.bytes.subarray(offset, offset + length))
  }
}
