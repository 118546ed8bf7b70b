import { errorMessage } from '@engine/base/errors'
import type { UnknownRecord } from '@engine/base/records'
import { parseTrailingExport } from './trailing-export'

/** Imports the module at an address and returns its exports. */
export type ModuleImporter = (url: string) => Promise<UnknownRecord>

const AsyncFunction = (async () => {}).constructor

export const importExtensionModuleFromUrl: ModuleImporter = (url) => import(/* @vite-ignore */ url)

/** Runs a program as a module of the page. */
export async function importExtensionBundle(text: string, sourceUrl: string, importModule: ModuleImporter) {
  const blob = new Blob([`${text}\n${sourceUrlComment(sourceUrl)}\n`], { type: 'text/javascript' })
  const url = URL.createObjectURL(blob)
  try {
    return await importModule(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}

/** Runs a program as the body of an async function, for platforms that cannot import an object address. */
export async function evaluateExtensionBundle(text: string, sourceUrl: string): Promise<UnknownRecord> {
  const { start, end, specifiers } = parseTrailingExport(text, sourceUrl)
  // A module lists its exports by name, and registration hooks run in that order.
  const entries = specifiers
    .sort((a, b) => (a.exported < b.exported ? -1 : 1))
    .map(({ local, exported }) => `\n  [${JSON.stringify(exported)}]: ${local}`)
  const result = `return {${entries.join(',')}${entries.length > 0 ? '\n' : ''}};`
  const body = `"use strict";${text.slice(0, start)}${text.slice(end)}\n${result}\n${sourceUrlComment(sourceUrl)}`
  return compile(body, sourceUrl)()
}

function compile(body: string, sourceUrl: string): () => Promise<UnknownRecord> {
  try {
    return AsyncFunction(body)
  } catch (error) {
    throw new Error(`编译扩展 bundle 失败: ${sourceUrl} — ${errorMessage(error)}`, { cause: error })
  }
}

/** A line break would end the comment, and the rest of the address would run as code. */
function sourceUrlComment(sourceUrl: string): string {
  return `//# sourceURL=${sourceUrl.replace(/[\r\n\u2028\u2029]/g, '')}`
}
