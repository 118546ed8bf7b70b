export const UUID_BYTES = 16

/** A random version-4 UUID. `crypto.randomUUID` exists only on secure origins, and games are served from others too. */
export function uuid(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  return formatUuidV4(crypto.getRandomValues(new Uint8Array(UUID_BYTES)))
}

export function formatUuidV4(randomBytes: Uint8Array): string {
  const digits = Array.from(randomBytes, (byte, index) => {
    const marked = index === 6 ? (byte & 0x0f) | 0x40 : index === 8 ? (byte & 0x3f) | 0x80 : byte
    return marked.toString(16).padStart(2, '0')
  }).join('')
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
