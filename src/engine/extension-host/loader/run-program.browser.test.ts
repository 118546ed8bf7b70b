/*
 * Runs small programs through both ways of loading, with real blob addresses, and checks their
 * exports, their names in stack traces and the release of the address.
 */
import { expect, test } from 'vitest'
import { evaluateExtensionBundle, importExtensionBundle, importExtensionModuleFromUrl } from './run-program'

const importText = (text: string, url: string) => importExtensionBundle(text, url, importExtensionModuleFromUrl)

test.each([
  ['imported', importText],
  ['evaluated', evaluateExtensionBundle],
])('a program that is %s is named by its address, which never runs as code', async (_, run) => {
  const program = 'const z = new Error().stack, a = await 1\nexport { z, a, a as B } // end'
  // The four line breaks are dropped and the dots stay, which gives "town....mjs".
  const exports = await run(program, 'town\n.\r.\u2028.\u2029.mjs')
  // Capitals sort before small letters, hence B first.
  expect(Object.keys(exports)).toEqual(['B', 'a', 'z'])
  expect(exports.z).toContain('town....mjs')
})

test('the address of a program is given back, also when the program fails', async () => {
  let address = ''
  // "const;" does not parse, so the import rejects after the address was captured.
  const failing = importExtensionBundle('const;', 'town.mjs', (url) => {
    address = url
    return importExtensionModuleFromUrl(url)
  })
  await expect(failing).rejects.toThrow(SyntaxError)
  expect(address).toMatch(/^blob:/)
  await expect(fetch(address)).rejects.toThrow()
})
