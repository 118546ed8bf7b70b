import { manifest } from './manifest'

const files = import.meta.glob<unknown>('../ui/*.json', { eager: true, import: 'default' })

/** The screen documents, by the base names of their files. */
export const visualUI: Record<string, unknown> = Object.fromEntries(
  Object.entries(files).map(([path, document]) => [path.slice('../ui/'.length, -'.json'.length), document]),
)

/** The name under which the player opens one of them, or the project's replacement for it. */
export const documentName = (key: string): string => `@${manifest.id}/${key}`
