import { ownValue } from '@engine/base/records'
import { resolveCharacterAttributeValue } from '@engine/content/character/attributes'
import { readCharacters } from '@engine/content/character/record'
import { readList } from '@engine/content/read'
import type { CharacterRecord } from '@engine/types/character-record'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import type { CharacterAttributeDefinition, ProjectVariableDeclaration } from '@engine/types/project-meta'
import type { VariableAlias, VariablePersistence, VariableSystemApi } from '@engine/types/variables'

const DEFAULT_BY_TYPE: Readonly<Record<string, unknown>> = { number: 0, bool: false, string: '' }

export interface VariableDeclarations {
  variables: readonly ProjectVariableDeclaration[]
  characters: readonly Pick<CharacterRecord, 'id' | 'attributeValues'>[]
  attributeTemplate: readonly CharacterAttributeDefinition[]
  /** Once it returns false, nothing more is written. For hosts that may open another project; the player never does. */
  isCurrent?: () => boolean
}

export function readVariableDeclarations(dataSource: ManifestDataSource): VariableDeclarations {
  return {
    variables: withUsableNames(dataSource.getVariableDeclarations?.()),
    characters: readCharacters(dataSource.getCharacters?.()),
    attributeTemplate: withUsableNames(dataSource.getCharacterAttributeTemplate?.()),
  }
}

/** Leaves out entries whose name is no text, and such old names. */
function withUsableNames<Entry extends { name: string; legacyNames?: string[] }>(entries: readonly Entry[] = []) {
  const isText = (name: unknown) => typeof name === 'string'
  return entries
    .filter(({ name }) => isText(name))
    .map((entry): Entry => ({ ...entry, legacyNames: readList(entry.legacyNames).filter(isText) }))
}

/** Comes before the sub-systems are initialised, so that stored values load into known names and scopes. */
export function registerVariableDeclarations(engine: QEVEngine, declarations: VariableDeclarations): void {
  if (declarations.isCurrent?.() === false) return
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const attributes = characterAttributes(declarations)
  variables.registerAliases([...declarations.variables.filter(isAuthored), ...attributes].flatMap(aliasesOf))
  for (const declaration of declarations.variables) registerDeclaration(variables, declaration)
  for (const { name, value } of attributes) {
    if (value !== undefined) variables.setPersistenceDefault(name, value)
    variables.setPersistence(name, 'slot')
  }
}

/** Gives each variable without a value its default. Shared ones wait for the stored profile, which may hold values. */
export async function injectVariableDeclarations(engine: QEVEngine, declarations: VariableDeclarations): Promise<void> {
  if (declarations.isCurrent?.() === false) return
  registerVariableDeclarations(engine, declarations)
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const fill = (name: string, value: unknown) => {
    if (value !== undefined && variables.getValue(name) === undefined) variables.setValue(name, value)
  }
  const fillScope = (scope: VariablePersistence) => {
    for (const declaration of declarations.variables.filter(isAuthored)) {
      if (getProjectVariablePersistence(declaration) === scope) fill(declaration.name, defaultValueOf(declaration))
    }
  }

  for (const { name, value } of characterAttributes(declarations)) fill(name, value)
  fillScope('slot')
  await engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem).loadSharedProfile()
  if (declarations.isCurrent?.() !== false) fillScope('shared')
}

function registerDeclaration(variables: VariableSystemApi, declaration: ProjectVariableDeclaration): void {
  const { name, kind, persistence = 'slot' } = declaration
  const scope = kind === 'project' ? getProjectVariablePersistence(declaration) : persistence
  if (isAuthored(declaration)) {
    const value = defaultValueOf(declaration)
    if (scope !== 'session') variables.setPersistenceDefault(name, value)
    if (shouldResetVariableOnLaunch(declaration)) variables.setLaunchResetDefault(name, value)
    else variables.deleteLaunchReset(name)
  }
  variables.setPersistence(name, scope)
}

function isAuthored({ kind }: ProjectVariableDeclaration): boolean {
  return kind !== 'system'
}

function defaultValueOf({ defaultValue, type = '' }: ProjectVariableDeclaration): unknown {
  return defaultValue ?? ownValue(DEFAULT_BY_TYPE, type) ?? null
}

/** A project's "session" variable travels in saves, and is reset at every launch instead. */
function getProjectVariablePersistence({ persistence }: ProjectVariableDeclaration): VariablePersistence {
  return persistence === 'shared' ? 'shared' : 'slot'
}

function shouldResetVariableOnLaunch({ kind, resetOnLaunch, persistence }: ProjectVariableDeclaration): boolean {
  return kind === 'project' && (resetOnLaunch === true || persistence === 'session')
}

/** Every character has one variable for each attribute of the template. */
function characterAttributes({ characters, attributeTemplate }: VariableDeclarations) {
  return characters.flatMap((character) =>
    attributeTemplate.map(({ name, legacyNames }) => ({
      name: `${character.id}.${name}`,
      value: resolveCharacterAttributeValue(character, name, attributeTemplate),
      legacyNames: legacyNames?.map((legacyName) => `${character.id}.${legacyName}`),
    })),
  )
}

function aliasesOf({ name, legacyNames }: { name: string; legacyNames?: string[] }): VariableAlias[] {
  return legacyNames?.map((alias) => ({ alias, currentName: name })) ?? []
}
