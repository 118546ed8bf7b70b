/*
 * Checks the collections that an extension declares under its own aliases, each tied to a contract
 * and a version range. A dependency may bring a template for creating the collection, whose exact
 * version must satisfy the range declared beside it. Template schemas go to rootSchema, and
 * initial documents are copied as plain JSON.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { CollectionTemplate, DataDependency } from '@engine/types/extension'
import { flag, jsonCopy, listOf, oneOf, optional, record, recordOf, refuse, text } from './checks'
import { rootSchema } from './collection-schema'
import { containsVersion, isCompleteVersion, isDatabaseContractVersionCompatible } from './versions'

/**
 * Capitals are allowed through the flag: "myItems2" fits, "2items" does not.
 */
const ALIAS = /^[a-z][\w-]*$/i
/**
 * Separators stand singly between runs of letters or digits: "my.game-items" fits, "a..b" and "a-"
 * do not.
 */
const CONTRACT_ID = /^[a-z0-9]+(?:[._-][a-z0-9]+)*$/

/** The collections of the project database that an extension uses, by its own names for them. */
export const dataDependencies = recordOf(dataDependency)

function dataDependency(value: unknown, path: string, alias: string): DataDependency {
  if (!ALIAS.test(alias)) refuse(`${path} 的别名必须以字母开头，且只包含字母、数字、-、_`)
  const raw = record(value, path)
  const contract = text(raw.contract, `${path}.contract`)
  if (!CONTRACT_ID.test(contract)) refuse(`${path}.contract 必须是小写的稳定命名空间 id`)
  const version = text(raw.version, `${path}.version`)
  if (!containsVersion(version)) refuse(`${path}.version 必须包含可解析的版本号`)
  // For autoCreate, an explicit false stays false, an absent member stays undefined, and anything
  // else must pass as a template.
  const dependency: DataDependency = {
    contract,
    version,
    name: optional(raw.name, `${path}.name`, text),
    description: optional(raw.description, `${path}.description`, text),
    access: optional(raw.access, `${path}.access`, oneOf(['read', 'runtime-write'])),
    optional: optional(raw.optional, `${path}.optional`, flag),
    autoCreate: raw.autoCreate !== false && optional(raw.autoCreate, `${path}.autoCreate`, collectionTemplate),
  }
  // Skipped for false or undefined. With the range "^1.0.0", a template of version "1.2.0" passes
  // and "2.0.0" is refused.
  if (dependency.autoCreate && !isDatabaseContractVersionCompatible(version, dependency.autoCreate.contractVersion)) {
    refuse(`${path}.autoCreate.contractVersion 不满足依赖版本 ${version}`)
  }
  return dependency
}

function collectionTemplate(raw: unknown, path: string): CollectionTemplate {
  // Tested directly instead of through record, because the message has to mention false as the
  // other choice.
  if (!isRecord(raw)) refuse(`${path} 必须是对象或 false`)
  const contractVersion = text(raw.contractVersion, `${path}.contractVersion`)
  if (!isCompleteVersion(contractVersion)) refuse(`${path}.contractVersion 必须是完整的三段版本号`)
  return {
    contractVersion,
    name: optional(raw.name, `${path}.name`, text),
    runtimePolicy: optional(
      raw.runtimePolicy,
      `${path}.runtimePolicy`,
      oneOf(['readonly', 'session', 'archive', 'profile']),
    ),
    schema: optional(raw.schema, `${path}.schema`, rootSchema),
    documents: optional(raw.documents, `${path}.documents`, listOf(initialDocument)),
  }
}

function initialDocument(value: unknown, path: string): UnknownRecord {
  // The copy detaches the document from the manifest. Lists and plain values survive copying, so
  // the object test follows it.
  const copy = jsonCopy(value, path)
  return isRecord(copy) ? copy : refuse(`${path} 必须是文档对象`)
}
