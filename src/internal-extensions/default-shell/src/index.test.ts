/*
 * Builds the shell package as it would ship, evaluates the bundle and compares its exports with
 * what the package contains. It covers the whole path from the build script through the import
 * rewriting to the collected modules and documents.
 */
import { join } from 'node:path'
import { isExtensionModuleSubclass } from '@engine/extension-host/declarations/module-classes'
import { collectExtensionExports } from '@engine/extension-host/loader/collect-exports'
import { evaluateExtensionBundle } from '@engine/extension-host/loader/run-program'
import { rewriteBareImports } from '@engine/extension-host/loader/static-imports'
import * as Sdk from '@qev-studio/sdk'
import * as React from 'react'
import * as JsxRuntime from 'react/jsx-runtime'
import { expect, test, vi } from 'vitest'
import { buildPackage } from '../../../../scripts/extensions/build-package.mjs'
import { PROGRAM_PATH, readPackage } from '../../../../scripts/extensions/packages.mjs'

test('the built shell loads without a page, brings every document, and offers no class as a screen', async () => {
  const files = await buildPackage(await readPackage(join(import.meta.dirname, '..')))
  // This `window` has nothing but the shared libraries, so code that runs on load, such as the
  // style injection, has to cope without a real page.
  vi.stubGlobal('window', { __qevRuntime: { React, JsxRuntime, Sdk } })
  const exports = await evaluateExtensionBundle(rewriteBareImports(`${files.get(PROGRAM_PATH)}`), 'shell')
  const { modules, ui, visualUI = {} } = collectExtensionExports(exports)

  expect(modules.filter(isExtensionModuleSubclass).map(({ uiId }) => uiId)).toEqual([
    'gallery-screen',
    'history-screen',
    'save-screen',
    'settings-screen',
    'title-screen',
    'toolbar',
  ])
  expect(ui).toEqual([])
  // Each document key must match a built file, and the reverse: `toolbar` would need
  // `ui/toolbar.json`. Both sides are sorted because their order carries no meaning.
  expect(
    Object.keys(visualUI)
      .map((key) => `ui/${key}.json`)
      .sort(),
  ).toEqual([...files.keys()].filter((path) => /^ui\/.+\.json$/.test(path)).sort())
})
