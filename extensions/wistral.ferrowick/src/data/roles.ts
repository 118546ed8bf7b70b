/*
 * Builds the heroines' roles by joining rows of the roles collection with the project's
 * characters. Rows are taken in order, and the first usable one claims both its heroine and its
 * character. Later rows that repeat either are dropped, so the draw can map each character to a
 * single heroine.
 */
import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'
import type { RoleSkill } from '../schedule/records'
import { HEROINES, LOCATIONS, type StatKey, 能力项 } from '../schedule/tables'
import { 素材地址, 读取集合, 读数值, 读文本 } from './collections'
import type { TownRole } from './records'

type RoleContext = Pick<EngineSDKContext, 'database' | 'character' | 'asset' | 'extensionResource'>

const PLACE_SEPARATORS = /[、，,；;\n]/

/** Returns the heroines whom the project casts, each with a character of her own. */
export async function 读取出场角色(context: RoleContext): Promise<TownRole[]> {
  const documents = await 读取集合(context, 'roles')
  const characters = new Map(context.character.list().map((character) => [character.id, character]))
  const roles: TownRole[] = []
  for (const row of documents) {
    const heroine = HEROINES.find(({ id }) => id === row.key)
    const character = characters.get(读文本(row.character))
    if (!heroine || !character) continue
    if (roles.some(({ id, 角色ID }) => id === heroine.id || 角色ID === character.id)) continue
    const 擅长 = 能力项(row.stat)
    roles.push({
      id: heroine.id,
      名称: character.name ?? heroine.name,
      角色ID: character.id,
      擅长,
      头像: 素材地址(context, row.icon) || context.extensionResource.url(`assets/${heroine.id}.png`),
      启用: row.enabled !== false,
      隔天换地点: row.moveDaily !== false,
      地点: placesNamedIn(读文本(row.places)),
      档案: {
        类型: 读文本(row.roleType),
        简介: 读文本(row.profile),
        立绘: 读文本(row.portrait),
        技能: skillOf(row, 擅长),
      },
    })
  }
  return roles
}

/** An empty text means every place. */
function placesNamedIn(text: string): string[] {
  // Names and ids both match. Filtering LOCATIONS fixes the order and leaves out repeats and
  // unknown names.
  const names = new Set(text.split(PLACE_SEPARATORS).map((name) => name.trim()))
  return LOCATIONS.filter(({ id, name }) => !text || names.has(name) || names.has(id)).map(({ id }) => id)
}

/**
 * A skill needs a name and the role's specialty, which is the stat it raises. The bond threshold
 * is a whole number of at least 0: 3.7 becomes 3, -2 becomes 0, and a missing value 6.
 */
function skillOf(row: DatabaseDocument, specialty: StatKey | undefined): RoleSkill | undefined {
  const 名称 = 读文本(row.skillName)
  if (!名称 || !specialty) return undefined
  return {
    名称,
    好感门槛: Math.max(0, Math.floor(读数值(row.skillBond, 6))),
    能力项: specialty,
    能力奖励: 读数值(row.skillStatGain),
    进度奖励: 读数值(row.skillProgress),
  }
}
