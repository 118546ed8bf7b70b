import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/** Lower-case hexadecimal digest of the text's UTF-8 bytes. Synchronous, because the skip rule cannot wait. */
export function sha256Hash(text: string): string {
  return bytesToHex(sha256(utf8ToBytes(text)))
}
