/*
 * Checks what an extension contributes: dialogue box styles, paragraph styles and input actions.
 * Each of the three lists goes through listById, which settles the id first and hands it with the
 * raw record to the check for that kind. Only known members reach the result.
 */
import type { UnknownRecord } from '@engine/base/records'
import type {
  DialogueBoxStyleContribution,
  ExtensionContributions,
  InputActionContribution,
  ParagraphStyleContribution,
} from '@engine/types/extension'
import { parseVisualUIName } from '@engine/ui/visual-ui/document/names'
import { type Check, listOf, optional, record, refuse, text, uniqueText } from './checks'

export function contributions(value: unknown, path: string, extensionId: string): ExtensionContributions {
  const raw = record(value, path)
  // The lists do not share their ids, so a paragraph style and a dialogue box style may have the
  // same one.
  return {
    dialogueBoxStyles: optional(raw.dialogueBoxStyles, `${path}.dialogueBoxStyles`, listById(dialogueBoxStyle)),
    paragraphStyles: optional(raw.paragraphStyles, `${path}.paragraphStyles`, listById(style)),
    inputActions: optional(
      raw.inputActions,
      `${path}.inputActions`,
      listById((id, action, at) => inputAction(id, action, at, extensionId)),
    ),
  }
}

function listById<Item>(check: (id: string, raw: UnknownRecord, path: string) => Item): Check<Item[]> {
  return (value, path) => {
    // Created per run, not per check, so that ids count as repeated only within one list.
    const uniqueId = uniqueText((id) => `${path} 出现重复 id "${id}"`)
    return listOf((item, at) => {
      const raw = record(item, at)
      return check(uniqueId(raw.id, `${at}.id`), raw, at)
    })(value, path)
  }
}

function style(id: string, raw: UnknownRecord, path: string): ParagraphStyleContribution {
  const visualUI = text(raw.visualUI, `${path}.visualUI`)
  // The name has to come back from parsing unchanged. One that does not parse gives undefined here
  // and is refused too.
  if (parseVisualUIName(visualUI)?.fileName !== visualUI) {
    refuse(`${path}.visualUI "${visualUI}" 不是安全的 Visual UI 文件名`)
  }
  return {
    id,
    visualUI,
    name: text(raw.name, `${path}.name`),
    description: optional(raw.description, `${path}.description`, text),
  }
}

function dialogueBoxStyle(id: string, raw: UnknownRecord, path: string): DialogueBoxStyleContribution {
  // The dialogueBox member only has to be an object; its contents are passed on unchecked and
  // uncopied.
  return { ...style(id, raw, path), dialogueBox: optional(raw.dialogueBox, `${path}.dialogueBox`, record) }
}

function inputAction(id: string, raw: UnknownRecord, path: string, extensionId: string): InputActionContribution {
  // The final dot matters: for "my.game", the id "my.game.map" fits but "my.gamemap" does not. The
  // first test also bars "internal." ids if the extension itself is called "internal".
  if (id.startsWith('internal.') || !id.startsWith(`${extensionId}.`)) {
    refuse(`${path}.id 必须以扩展自身命名空间 "${extensionId}." 开头`)
  }
  // Required, though it may be an empty list.
  const defaultKeys = listOf(keyName, '字符串数组')(raw.defaultKeys, `${path}.defaultKeys`)
  return { id, label: text(raw.label, `${path}.label`), defaultKeys }
}

function keyName(value: unknown, path: string): string {
  return typeof value === 'string' && value !== '' ? value : refuse(`${path} 必须是非空字符串`)
}
