import { createDecipheriv } from 'node:crypto'
import { AES_KEY_START } from '@engine/base/build-settings'
import { expect, test } from 'vitest'
import { qevDecrypt, qevEncrypt } from './record-encryption'

const value = { 台词: '晚安 🌙', list: [1, null, true] }

test('one value gives a new text every time, and each reads back', () => {
  const texts = [qevEncrypt(value), qevEncrypt(value)]
  expect(texts[0]).not.toBe(texts[1])
  expect(texts.map(qevDecrypt)).toEqual([value, value])
})

test('an independent cipher reads the stored layout', () => {
  const [iv = '', ciphertext = '', tail = ''] = atob(qevEncrypt(value)).split('~')
  const key = Buffer.concat([Buffer.from(AES_KEY_START), Buffer.from(tail, 'base64')])
  const decipher = createDecipheriv('aes-256-cbc', key, Buffer.from(iv, 'base64'))
  expect(JSON.parse(decipher.update(ciphertext, 'hex', 'utf8') + decipher.final('utf8'))).toEqual(value)
})

test.each([
  ['no Base64', () => '存档'],
  ['too few parts', () => btoa('a~b')],
  ['half a file', () => qevEncrypt(value).slice(0, 60)],
  ['an altered middle', () => btoa(atob(qevEncrypt(value)).replace(/~.{32}/, `~${'0'.repeat(32)}`))],
])('%s is refused', (_, text) => expect(() => qevDecrypt(text())).toThrow())
