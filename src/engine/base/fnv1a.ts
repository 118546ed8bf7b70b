/** 32-bit FNV-1a over the text's 16-bit units: short, fast and the same everywhere, but no protection. */
export function fnv1aHash(text: string): number {
  let hash = 0x811c9dc5
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193)
  return hash >>> 0
}
