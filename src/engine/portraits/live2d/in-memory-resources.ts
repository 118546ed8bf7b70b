/** By blob address. The library's loader belongs to the page, so this does too. */
const resources = new Map<string, ArrayBuffer>()

/** Returns the function that removes the files again, except those that someone has replaced since. */
export function registerLive2DInMemoryResources(files: ReadonlyMap<string, ArrayBuffer>): () => void {
  const entries = [...files]
  for (const [address, bytes] of entries) resources.set(address, bytes)
  return () => {
    for (const [address, bytes] of entries) if (resources.get(address) === bytes) resources.delete(address)
  }
}

export function findLive2DInMemoryResource(address: string): ArrayBuffer | undefined {
  return resources.get(address)
}

export function parseJsonBytes(bytes: ArrayBuffer): unknown {
  return JSON.parse(new TextDecoder().decode(bytes))
}

export async function readLive2DControlFile(address: string): Promise<unknown> {
  const bytes = resources.get(address)
  if (bytes) return parseJsonBytes(bytes)
  const response = await fetch(address)
  if (!response.ok) throw new Error(`Live2D control file: ${response.status}`)
  return response.json()
}
