/*
 * Turns an unknown JSON value into an `ExtensionManifest`, or fails at the first rule it breaks.
 * The exported function builds the result member by member: required ones go through `text`, while
 * optional ones hand a checker to `optional`. The checkers below it return the accepted value or
 * end in `refuse`, which does not come back, so the code after a refusal can rely on the narrowed
 * type. `id` and `entry` are read before the object is built, because the checks of `contributes`,
 * `builtin` and `studioEntry` depend on them.
 */
import { dropAbsent, isRecord } from '@engine/base/records'
import { anyText } from '@engine/content/optional-fields'
import { normalizeRuntimeAssetPath } from '@engine/content/project-references'
import { isOneOf, readText } from '@engine/content/read'
import type { ExtensionManifest, ExtensionPropField, OverridableComponentId } from '@engine/types/extension'
import { flag, listOf, oneOf, optional, record, recordOf, refuse, text } from './checks'
import { contributions } from './contributions'
import { dataDependencies } from './data-dependencies'

/**
 * The slash is refused here, among other reasons, because a global method type joins the extension
 * id and a name with one, as in `town/act`.
 */
const EXTENSION_ID = /^[^\s/\\:*?"<>|]{2,128}$/
const BUILTIN_ID_PREFIX = 'qev.internal.'
/** Recorded for an extension without a program, and never loaded. */
const DEFAULT_ENTRY = 'dist/index.mjs'
/**
 * Override entries must match one of these exactly, including case; the list is also printed in
 * the refusal.
 */
export const VALID_OVERRIDE_KEYS = ['DialogueBox', 'Choice', 'InputBox'] as const
const RISK_TIERS = ['safe', 'standard', 'privileged'] as const

/** Strict: the first violation fails with an `ExtensionManifestError`. Unknown members are dropped. */
export function validateExtensionManifest(raw: unknown): ExtensionManifest {
  if (!isRecord(raw)) refuse('manifest 必须是 JSON 对象')
  const id = text(raw.id, 'id')
  if (!EXTENSION_ID.test(id)) refuse(`id "${id}" 不合法:不能包含空格 / \\ : * ? " < > | 等路径特殊字符,长度 2-128`)
  const entry = readText(raw.entry)
  // Members are checked in the order they are written here, so that order decides which of several
  // faults is raised: a manifest lacking both `name` and `version` is refused for `name`.
  return dropAbsent<ExtensionManifest>({
    id,
    name: text(raw.name, 'name'),
    author: readText(raw.author),
    version: text(raw.version, 'version'),
    entry: entry || DEFAULT_ENTRY,
    hasProgram: entry !== '',
    sdkVersion: text(raw.sdkVersion, 'sdkVersion'),
    description: anyText(raw.description),
    icon: anyText(raw.icon),
    studioEntry: optional(raw.studioEntry, 'studioEntry', (value) => studioEntry(value, entry)),
    dataDependencies: optional(raw.dataDependencies, 'dataDependencies', dataDependencies),
    contributes: optional(raw.contributes, 'contributes', (value, path) => contributions(value, path, id)),
    propsSchema: optional(
      raw.propsSchema,
      'propsSchema',
      recordOf((value, _, name) => propField(value, `propsSchema."${name}"`)),
    ),
    overrides: optional(raw.overrides, 'overrides', overrides),
    builtin: optional(raw.builtin, 'builtin', (value, path) => builtin(flag(value, path), id)),
    permissions: optional(raw.permissions, 'permissions', listOf(permission, '字符串数组')),
    network: optional(raw.network, 'network', network),
    riskTier: optional(raw.riskTier, 'riskTier', riskTier),
    minHostVersion: optional(raw.minHostVersion, 'minHostVersion', text),
  })
}

/**
 * Checks the normalized path but quotes the text as declared in its messages. The returned value
 * is the normalized path, so callers get the form that passed the checks.
 */
function studioEntry(value: unknown, entry: string): string {
  if (typeof value !== 'string' || !value.trim()) refuse('studioEntry 必须是非空字符串，例如 "dist/studio.js"')
  if (!entry) refuse('studioEntry 只能用于带程序的扩展：请同时声明 entry')
  const path = normalizeRuntimeAssetPath(value)
  const named = `studioEntry "${value}"`
  // A drive letter such as `C:` is refused, as is a path with an empty, `.` or `..` segment.
  // `dist/../x.js` would otherwise pass the `dist/` prefix check below while pointing outside that
  // directory.
  if (/^[a-z]:/i.test(path) || path.split('/').some((segment) => ['', '.', '..'].includes(segment))) {
    refuse(`${named} 不是合法的相对路径`)
  }
  // `\w` without the `u` flag covers ASCII letters, digits and the underscore only, so accented or
  // Chinese file names are refused too.
  if (/[^\w./-]/.test(path)) refuse(`${named} 只能包含字母、数字、-、_、. 和 /（路径会拼进加载网址）`)
  if (!path.startsWith('dist/')) refuse(`${named} 必须位于 dist/ 目录下`)
  if (!/\.m?js$/.test(path)) refuse(`${named} 必须是 .js 或 .mjs 文件`)
  // Both sides are normalized and lowercased, so `dist/Index.js` and `dist/index.js` count as the
  // same file.
  if (path.toLowerCase() === normalizeRuntimeAssetPath(entry).toLowerCase()) refuse('studioEntry 不能与 entry 相同')
  return path
}

function propField(value: unknown, path: string): ExtensionPropField {
  const raw = record(value, path)
  const type = oneOf(['string', 'number', 'boolean', 'enum'])(raw.type, `${path}.type`)
  // Options are kept for any field type and turned into text, so `[1, 2]` becomes `['1', '2']`.
  // Anything but an array counts as no options, which only an enum is refused for.
  const options = Array.isArray(raw.options) ? raw.options.map(String) : undefined
  if (type === 'enum' && !options?.length) refuse(`${path}.options 在 type=enum 时必须是非空数组`)
  return { type, default: raw.default, description: anyText(raw.description), options }
}

function overrides(value: unknown): OverridableComponentId[] {
  if (!Array.isArray(value)) refuse('overrides 必须是字符串数组')
  return value.map((id: unknown, index) => {
    if (!isOneOf(id, VALID_OVERRIDE_KEYS)) {
      refuse(`overrides 项 "${String(id)}" 不是已知的内置组件 ID(允许:${VALID_OVERRIDE_KEYS.join(' / ')})`)
    }
    // `indexOf` finds the first occurrence, so a repeat is caught at its second position: in
    // `['Choice', 'Choice']` index 1 finds 0 and is refused.
    return value.indexOf(id) === index ? id : refuse(`overrides 出现重复项 "${id}"`)
  })
}

/**
 * Only the claim `true` is bound to the id prefix; `false` is accepted for any id.
 */
function builtin(isBuiltin: boolean, id: string): boolean {
  if (!isBuiltin || id.startsWith(BUILTIN_ID_PREFIX)) return isBuiltin
  return refuse(
    `扩展 "${id}" 声明 builtin: true,但 id 不在白名单前缀(${BUILTIN_ID_PREFIX})内。builtin 仅供 qev.internal.* 扩展使用。`,
  )
}

function permission(value: unknown): string {
  return typeof value === 'string' ? value : refuse(`permissions 项 "${String(value)}" 不是字符串`)
}

function network(value: unknown, path: string): ExtensionManifest['network'] {
  const { domains } = record(value, path)
  // `domains` may be left out, but `null` is not the same as absent and is refused below.
  if (domains === undefined) return {}
  const isTexts = Array.isArray(domains) && domains.every((domain) => typeof domain === 'string')
  return isTexts ? { domains } : refuse('network.domains 必须是字符串数组')
}

function riskTier(value: unknown): ExtensionManifest['riskTier'] {
  return isOneOf(value, RISK_TIERS) ? value : refuse(`riskTier "${String(value)}" 非法(允许:${RISK_TIERS.join(' / ')})`)
}
