import { bytesToBase64 } from '@engine/base/base64'
import { AES_KEY_START } from '@engine/base/build-settings'
import { cbc } from '@noble/ciphers/aes.js'
import { bytesToHex, concatBytes, hexToBytes, randomBytes, utf8ToBytes } from '@noble/ciphers/utils.js'

const IV_BYTES = 16
/** With the 25 bytes of the fixed start this makes an AES-256 key. */
const KEY_TAIL_BYTES = 7
const PART_SEPARATOR = '~'

/**
 * The text in which the desktop shell stores a JSON value. The key ships with the game, so this keeps casual hands
 * off the saves and no more than that.
 */
export function qevEncrypt(value: unknown): string {
  const iv = randomBytes(IV_BYTES)
  const keyTail = randomBytes(KEY_TAIL_BYTES)
  const ciphertext = cipher(keyTail, iv).encrypt(utf8ToBytes(JSON.stringify(value)))
  return btoa([bytesToBase64(iv), bytesToHex(ciphertext), bytesToBase64(keyTail)].join(PART_SEPARATOR))
}

/** Throws for any text that `qevEncrypt` did not write under the same key start. */
export function qevDecrypt(text: string): unknown {
  const [iv, ciphertext, keyTail] = atob(text).split(PART_SEPARATOR)
  if (!iv || !ciphertext || !keyTail) throw new Error('Invalid encrypted record')
  const plaintext = cipher(fromBase64(keyTail), fromBase64(iv)).decrypt(hexToBytes(ciphertext))
  return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(plaintext))
}

function cipher(keyTail: Uint8Array, iv: Uint8Array) {
  return cbc(concatBytes(utf8ToBytes(AES_KEY_START), keyTail), iv)
}

function fromBase64(text: string): Uint8Array {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0))
}
