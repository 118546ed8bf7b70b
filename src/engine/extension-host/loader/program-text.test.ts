/*
 * Pins down how program text is read and run: the scan for keywords, the rewriting of shared
 * imports, the search for editor packages, the parsing of the export list and the evaluation. The
 * inputs are plain strings, and results are compared as text, values or error messages, without a
 * loader or a stubbed `window`.
 */
import { expect, test } from 'vitest'
import { scanModuleSyntax } from './module-syntax'
import { evaluateExtensionBundle } from './run-program'
import { findStudioOnlyImports, hashSpec, rewriteBareImports } from './static-imports'
import { parseTrailingExport } from './trailing-export'

/** "§" stands for the dollar sign of a template substitution. */
const program = (text: string) => text.replaceAll('§', '$')

// In the division case, reading the first slash as a regular expression would swallow everything
// up to the next slash, including an `export`. The last case nests 50,000 templates, which a
// scanner that recursed for each one could not be expected to survive.
test.each([
  ['statements at top level', 'import a from "a"\nexport { a }', 'import export'],
  ['members', 'obj.export; x . import(1); ({ import: 1, export: 2 })', ''],
  ['longer names', 'importer; 导import; export好; $export; 𠀀import; 1import', ''],
  ['expressions at any depth', 'function f() { import /* */ (url); [import.meta] }', 'import import'],
  ['strings and comments', `'a\\' import'; "export" // import\n/* export */ export`, 'export'],
  ['nested templates', '`import §{ { a: `§{import(x)} }` } } export \\` ` + 1; export', 'import export'],
  ['a statement word in a substitution', '`§{ export }`', ''],
  ['division', 'a = b / c; export; d = (e) / 2; f[0] / `g` / "h" / 1; export', 'export export'],
  ['regular expressions', '/"/; return /`/g.test(s); (/[/"]\\/{/); `§{/}/}`; export', 'export'],
  ['closers without openers', ') ] } export', 'export'],
  ['pieces that never close', 'export; `§{ /* export', 'export'],
  ['templates nested without end', `export; ${'`§{'.repeat(50_000)}`, 'export'],
])('scanning %s', (_, source, expected) => {
  const text = program(source)
  // Cutting the words out of the text checks the offsets as well as the order.
  expect(
    scanModuleSyntax(text)
      .map(({ start, end }) => text.slice(start, end))
      .join(' '),
  ).toBe(expected)
})

test('imports of shared modules become constants, each module declared once', () => {
  const text = [
    'import React, * as all from "react";\r',
    "import {\n  extension as Z,\n  method,\n} from '@qev-studio/sdk'",
    'import "@qev-studio/sdk";',
    'import util from "./util";',
    'import odd from "constructor";',
  ].join('\n')
  const [react, sdk] = ['react', '@qev-studio/sdk'].map((specifier) => `__m_${hashSpec(specifier)}`)
  // The `\r` survives because the statement is replaced and its line ending is not. The second SDK
  // import binds no name and its module is already declared, so it leaves an empty line.
  // `constructor` stays untouched although plain objects inherit a property of that name.
  expect(rewriteBareImports(text).split('\n')).toEqual([
    `const ${react} = window.__qevRuntime.React;`,
    `const React = ${react}.default ?? ${react};`,
    `const all = ${react};\r`,
    `const ${sdk} = window.__qevRuntime.Sdk;`,
    `const { extension: Z, method } = ${sdk};`,
    '',
    'import util from "./util";',
    'import odd from "constructor";',
  ])
  expect(hashSpec('abc')).toBe('3772q3')
})

test('a template that shows an import is neither rewritten nor refused', () => {
  const text = 'const help = `\nimport React from "react";\nimport { Button } from "@qev-studio/studio-ui";\n`'
  expect(rewriteBareImports(text)).toBe(text)
  expect(findStudioOnlyImports(text)).toEqual([])
})

test('editor packages are found with their subpaths, once each', () => {
  // `studio-ui-extra` only begins like an editor package; without a slash after the name it is no
  // subpath.
  const specifiers = ['editor-kit/tree', 'studio-ui', 'studio-ui', 'studio-ui-extra'].map(
    (name) => `@qev-studio/${name}`,
  )
  expect(findStudioOnlyImports(specifiers.map((name) => `import "${name}"`).join('\n'))).toEqual(specifiers.slice(0, 2))
})

// Positions are line and column, counted from one: the first `import` follows two spaces on the
// second line, hence 2:3. A repeated name is reported where its item starts, so `c as b` gives
// column 18.
test.each([
  ['a\n  import("x"); export { a }', '仍包含未改写的 import（2:3）: u'],
  ['const a = 1', '缺少尾部 "export { ... }": u'],
  ['export { a }; export { b }', '当前发现 2 个: u'],
  ['    export default a', '不支持 export declaration 或 re-export（1:5）: u'],
  ['export { a } from "./x"', '必须是最后一条语句（1:1）: u'],
  ['export { a as b, c as b }', '重复导出 "b"（1:18）: u'],
  ['export { a b }', '列表格式不受支持（1:12）: u'],
  ['export { a,, b }', '列表格式不受支持（1:12）: u'],
  ['export { a as "b" }', '列表格式不受支持（1:15）: u'],
  ['export { a, ', '列表没有闭合: u'],
])('the program %j cannot be evaluated', (text, message) => {
  expect(() => parseTrailingExport(text, 'u')).toThrow(message)
})

test('evaluation gives the exports by name, as a module does, and allows a top-level await', async () => {
  const text = 'const a = await 1, 乙 = 2\nexport { 乙, a as b, /* */ a as default, a as Z, } /* */ ; // done'
  // The names are sorted by code unit, as in a module namespace: `Z` comes before `b`, and `乙` is
  // last although it is exported first.
  expect(Object.entries(await evaluateExtensionBundle(text, 'u'))).toEqual([
    ['Z', 1],
    ['b', 1],
    ['default', 1],
    ['乙', 2],
  ])
  expect(await evaluateExtensionBundle('export {}', 'u')).toEqual({})
  // Assigning to an undeclared name throws only in strict mode, so this shows that programs run
  // strictly, as modules do.
  await expect(evaluateExtensionBundle('undeclared = 1; export {}', 'u')).rejects.toThrow(ReferenceError)
  await expect(evaluateExtensionBundle('const; export {}', 'u')).rejects.toThrow('编译扩展 bundle 失败: u — ')
})
