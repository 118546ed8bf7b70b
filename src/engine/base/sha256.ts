import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

/** Shared, as a load hashes every line of the story, and making an encoder takes longer than encoding one. */
const encoder = new TextEncoder()

/** Lower-case hexadecimal digest of the text's UTF-8 bytes. Synchronous, because the skip rule cannot wait. */
export function sha256Hash(text: string): string {
  return bytesToHex(sha256(encoder.encode(text)))
}
