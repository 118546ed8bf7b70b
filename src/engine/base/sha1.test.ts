import { expect, test } from 'vitest'
import { nameBasedUuidDigits } from './sha1'

test("gives the standard's example of a name-based UUID", () => {
  const dnsNamespace = '6ba7b810-9dad-11d1-80b4-00c04fd430c8'
  expect(nameBasedUuidDigits(dnsNamespace, 'www.example.com')).toBe('2ed6657de927568b95e12665a8aea6a2')
})
