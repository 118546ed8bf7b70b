import type { RoleSkill } from '../schedule/records'
import type { StatKey } from '../schedule/tables'

/** A heroine as the project casts her. */
export interface TownRole {
  /** A heroine id. */
  readonly id: string
  /** The name of the project's character, which need not be the heroine's. */
  readonly 名称: string
  /** The id of the project's character. */
  readonly 角色ID: string
  readonly 擅长?: StatKey
  /** An image address. */
  readonly 头像: string
  readonly 启用: boolean
  /** Whether she avoids the place where she was the day before. */
  readonly 隔天换地点: boolean
  /** The ids of the places where she may appear. */
  readonly 地点: readonly string[]
  readonly 档案: {
    readonly 类型: string
    readonly 简介: string
    /** The path of a project asset, not resolved. */
    readonly 立绘: string
    readonly 技能?: RoleSkill
  }
}

/** Where and when a fragment of the story may take place. */
export interface EventRule {
  readonly id: string
  /** A place id. */
  readonly 地点: string
  readonly 片段: { readonly chapterId: string; readonly fragmentId: string }
  /** The first day. */
  readonly 最早: number
  /** The last day. */
  readonly 最晚: number
  readonly 权重: number
  readonly 优先级: number
}
