import { arabicNoun, type CountMessage } from './dictionary'

const PROJECTS = '共 {count} 个工程'

/** By locale, then by source text. Chinese and Japanese nouns have one form, which their dictionaries hold. */
export const COUNT_MESSAGES: ReadonlyMap<string, ReadonlyMap<string, CountMessage>> = new Map([
  ['en-US', new Map([[PROJECTS, { one: '{count} project', other: '{count} projects' }]])],
  ['ar-SA', new Map([[PROJECTS, arabicNoun('مشروع', 'مشروعان', 'مشاريع', 'مشروعًا')]])],
  ['de-DE', new Map([[PROJECTS, { one: '{count} Projekt', other: '{count} Projekte' }]])],
  ['fr-FR', new Map([[PROJECTS, { one: '{count} projet', other: '{count} projets' }]])],
  ['it-IT', new Map([[PROJECTS, { one: '{count} progetto', other: '{count} progetti' }]])],
])
