/*
 * Declares the gallery's extension: its stored lists, its settings and the methods that chapters
 * call to unlock and remove entries. There are three kinds of entry, and each has a shared list
 * and one that belongs to the save. Apart from the character filter, the methods hand a function
 * from the record modules to add or remove, which read both lists, apply the function and write
 * back what it changed. While a save is loading, both also note the lists as the replay found
 * them, so that repeated calls of the story do not undo what was earned later. That note has to be
 * taken before the first write of a replay.
 */
import {
  defineSave,
  type EngineSDKContext,
  Extension,
  extension,
  INTERNAL_SYSTEM_SLOT,
  type SettingsBuilder,
  settings,
} from '@qev-studio/sdk'
import { manifest } from '../manifest'
import { GALLERY_SCREEN_ID, GalleryScreenView } from '../unopened-views/views'
import { addImages, addScene, removeAlbum, removeScene } from './cg-records'
import { addFragment, describeFragment, hasFragment, removeFragment } from './fragment-records'
import { keepListsClean } from './list-upkeep'
import { addMusic, removeMusic } from './music-records'
import { optionalTrimmedText } from './texts'
import { takeBack, type UnlockLists, type UnlockScope, type UnlockTarget } from './unlock-lists'

/**
 * The list names are also the values in UNLOCK_FIELDS and the last part of the stored variable's
 * name. A list renamed here has to be renamed there, and what is stored under the old name is then
 * no longer read.
 */
const SAVED = defineSave({
  /** A character's name; "" shows every entry. */
  cgCharacterFilter: { type: 'string', persistence: 'session', default: '' },
  unlockedShared: { type: 'list', persistence: 'shared', default: [] },
  unlockedSlot: { type: 'list', persistence: 'slot', default: [] },
  unlockedMusicShared: { type: 'list', persistence: 'shared', default: [] },
  unlockedMusicSlot: { type: 'list', persistence: 'slot', default: [] },
  unlockedFragmentsShared: { type: 'list', persistence: 'shared', default: [] },
  unlockedFragmentsSlot: { type: 'list', persistence: 'slot', default: [] },
})

/**
 * The inner keys are the same words as the values of the unlockScope setting and the members of
 * UnlockLists, so a scope can index all of them directly.
 */
const UNLOCK_FIELDS = {
  cg: { shared: 'unlockedShared', slot: 'unlockedSlot' },
  music: { shared: 'unlockedMusicShared', slot: 'unlockedMusicSlot' },
  fragment: { shared: 'unlockedFragmentsShared', slot: 'unlockedFragmentsSlot' },
} as const
type UnlockKind = keyof typeof UNLOCK_FIELDS
/**
 * Both the tidying in onRegister and clear-gallery go by this array. The type does not demand that
 * it is complete, so a new kind must be added by hand or both will pass it over.
 */
const UNLOCK_KINDS: readonly UnlockKind[] = ['cg', 'music', 'fragment']

const CG_CHARACTER_PARAM = {
  type: 'string',
  label: '角色（留空为其他）',
  suggestions: { key: 'cg-character', includeCharacterNames: true },
} as const
/**
 * chapterField names a neighbouring parameter, so a schema that uses this needs a chapterId of its
 * own, as both fragment methods have.
 */
const FRAGMENT_PARAM = { type: 'fragment', label: '剧情片段', required: true, chapterField: 'chapterId' } as const
const CG_IMAGE_PARAM = { type: 'asset', label: 'CG 图片', assetType: 'image', required: true } as const
const MUSIC_PARAM = { type: 'asset', label: '音乐资源', assetType: 'audio', required: true } as const
const SCENE_PARAM = { type: 'scene', label: '鉴赏场景', required: true } as const

type ItemBuilder = Pick<SettingsBuilder, 'string'>
/**
 * Asks for no more of the builder than string, so that it serves as the callback of field.array
 * and can also be spread into the items of sourceOrders.
 */
const orderItem = (field: ItemBuilder) => ({
  entryId: field.string('鉴赏标识'),
  asset: field.string('资源路径').default(''),
})

/**
 * Keeps what the player has unlocked. Chapters call its methods, and the player calls two of them by itself when a scene
 * or a piece of music is played.
 */
@extension({
  id: GALLERY_SCREEN_ID,
  label: '鉴赏管理',
  exposeUI: false,
  autonomous: true,
  supportsSlot: INTERNAL_SYSTEM_SLOT.Gallery,
})
export class GalleryScreen extends Extension.withSave(SAVED) {
  static override settings = settings((field) => ({
    cgOrder: field.array('CG 顺序', orderItem),
    musicOrder: field.array('音乐顺序', orderItem),
    fragmentOrder: field.array('片段顺序', orderItem),
    sourceOrders: field.array('数据源鉴赏顺序', (item) => ({ scope: item.string('数据源组合'), ...orderItem(item) })),
    unlockScope: field
      .enum('解锁记录范围', ['shared', 'slot'])
      .labels({ shared: '全局共享(跨存档)', slot: '跟随存档' })
      .default('shared')
      .describe(
        '新解锁的鉴赏条目记到哪里:全局共享 = 任意周目解锁全局可见;跟随存档 = 只在当前存档可见。已解锁条目不受切换影响。',
      ),
  }))

  /**
   * Passes on the full variable names, for example the manifest id followed by ".unlockedShared":
   * two for each of the three kinds, six in all.
   */
  static override onRegister(context: EngineSDKContext): void {
    const fields = UNLOCK_KINDS.flatMap((kind) => Object.values(UNLOCK_FIELDS[kind]))
    keepListsClean(
      context,
      fields.map((field) => `${manifest.id}.${field}`),
    )
  }

  static addToGallery = GalleryScreen.method({
    id: 'add-to-gallery',
    title: '加入鉴赏',
    description: '将一个场景或多个场景组成的图集加入 CG 鉴赏',
    schema: {
      scene: { ...SCENE_PARAM, additionalScenesField: '_cgScenes' },
      album: { type: 'string', label: '图集标识（留空使用首场景）' },
      title: { type: 'string', label: 'CG 标题（选填）' },
      characters: CG_CHARACTER_PARAM,
    },
    // The params go on whole, because the further scenes arrive under _cgScenes, a key that the
    // schema names but does not declare as a parameter.
    run(_, params) {
      this.add('cg', (lists, target) => addScene(lists, params, target))
    },
  })

  static addCGToGallery = GalleryScreen.method({
    id: 'add-cg-to-gallery',
    title: '加入 CG 图集',
    description: '解锁一张或多张图片；相同图集标识合并为一组，点击大图淡化切换',
    selectable: false,
    schema: {
      image: { ...CG_IMAGE_PARAM, additionalAssetsPrefix: '_cgImage' },
      album: { type: 'string', label: '图集标识（留空使用首图）' },
      title: { type: 'string', label: '图集标题（选填）' },
      characters: CG_CHARACTER_PARAM,
    },
    // Further pictures come as numbered keys beside image, such as _cgImage2, so picking out the
    // declared params here would lose them.
    run(_, params) {
      this.add('cg', (lists, target) => addImages(lists, params, target))
    },
  })

  static addSingleCGToGallery = GalleryScreen.method({
    id: 'add-single-cg-to-gallery',
    title: '加入单张 CG',
    description: '将一张图片作为独立条目加入鉴赏；未选择角色时归入其他',
    selectable: false,
    schema: {
      image: CG_IMAGE_PARAM,
      title: { type: 'string', label: '图集标题（选填）' },
      characters: CG_CHARACTER_PARAM,
    },
    // Picks three params on purpose. A call with image "cg/a.b.png" and album "x" reaches
    // addImages without the album, so the picture is filed under its own path and not under "x".
    run(_, { image, title, characters }) {
      this.add('cg', (lists, target) => addImages(lists, { image, title, characters }, target))
    },
  })

  static filterCGCharacter = GalleryScreen.method({
    id: 'filter-cg-character',
    title: '筛选 CG 角色',
    description: '按解锁记录中的角色名称筛选；留空显示全部，其他显示未分类内容',
    schema: { character: { ...CG_CHARACTER_PARAM, label: '角色名称（留空显示全部）' } },
    // A character that yields no text is stored as "", the value that shows every entry.
    run(_, { character }) {
      this.save.set('cgCharacterFilter', optionalTrimmedText(character) ?? '')
    },
  })

  static removeCGAlbum = GalleryScreen.method({
    id: 'remove-cg-album',
    title: '移除 CG 图集',
    description: '移除指定场景图集；未填写标识时使用首场景 ID',
    schema: { album: { type: 'string', label: '图集标识或首场景 ID', required: true } },
    run(_, params) {
      // Removing takes no target: the unlockScope setting is for new entries, while a removal
      // looks through both lists.
      this.remove('cg', (lists) => removeAlbum(lists, params))
    },
  })

  static removeFromGallery = GalleryScreen.method({
    id: 'remove-from-gallery',
    title: '移除鉴赏',
    description: '从鉴赏室移除指定场景对应的条目(两个记录桶都会找)',
    schema: { scene: SCENE_PARAM },
    run(_, params) {
      this.remove('cg', (lists) => removeScene(lists, params))
    },
  })

  static addMusicToGallery = GalleryScreen.method({
    id: 'add-music-to-gallery',
    title: '加入音乐鉴赏',
    description: '解锁一首音乐，玩家可在鉴赏界面试听',
    schema: {
      audio: MUSIC_PARAM,
      title: { type: 'string', label: '曲名（选填）' },
      artist: { type: 'string', label: '作者（选填）' },
      description: { type: 'string', label: '曲目说明（选填）', multiline: true },
    },
    // Unlike a scene, a piece called again takes its texts from the latest call, so an artist that
    // is left out the second time is dropped.
    run(_, params) {
      this.add('music', (lists, target) => addMusic(lists, params, target))
    },
  })

  static removeMusicFromGallery = GalleryScreen.method({
    id: 'remove-music-from-gallery',
    title: '移除音乐鉴赏',
    description: '从音乐鉴赏中移除指定音乐（全局与当前存档都会移除）',
    schema: { audio: MUSIC_PARAM },
    run(_, params) {
      this.remove('music', (lists) => removeMusic(lists, params))
    },
  })

  static addFragmentToGallery = GalleryScreen.method({
    id: 'add-fragment-to-gallery',
    title: '加入片段鉴赏',
    description: '解锁一个剧情片段，玩家可在鉴赏界面重新播放',
    schema: {
      fragment: FRAGMENT_PARAM,
      chapterId: { type: 'string', label: '章节 ID（跨章节时填写）' },
      title: { type: 'string', label: '标题（选填，默认用片段名）' },
      description: { type: 'string', label: '片段说明（选填）', multiline: true },
      cover: { type: 'asset', label: '封面图（选填）', assetType: 'image' },
    },
    async run({ flow, story }, params) {
      // The signal is that of the run in which the call began. It has to be at hand after the
      // await to tell whether that run has ended.
      const { signal } = flow
      // During a replay, the lists are noted before anything is awaited, and a fragment found
      // among them is skipped. In play there is no note, so a known fragment goes on to the
      // look-up and can take new texts.
      const lists = this.listsOf('fragment')
      // To look a title up takes all chapters, which would hold every load up.
      if (hasFragment(this.rememberBeforeReplay('fragment', lists), params)) return
      const unlock = await describeFragment(story, params, lists)
      // A save that was loaded meanwhile has brought lists of its own.
      if (!unlock || signal.aborted) return
      // add reads the lists afresh instead of using those from before the await, so entries that
      // other calls unlocked in the meantime are not overwritten.
      this.add('fragment', (lists, target) => addFragment(lists, unlock, target))
    },
  })

  static removeFragmentFromGallery = GalleryScreen.method({
    id: 'remove-fragment-from-gallery',
    title: '移除片段鉴赏',
    description: '从片段鉴赏中移除指定剧情片段（全局与当前存档都会移除）',
    schema: { fragment: FRAGMENT_PARAM, chapterId: { type: 'string', label: '章节 ID（选填）' } },
    run(_, params) {
      this.remove('fragment', (lists) => removeFragment(lists, params))
    },
  })

  static clearGallery = GalleryScreen.method({
    id: 'clear-gallery',
    title: '清空鉴赏',
    description: '清空 CG、音乐与片段鉴赏的全部解锁记录（慎用）',
    run() {
      for (const kind of UNLOCK_KINDS) {
        // An empty list is handed back as it is. A fresh [] would count as changed, and clearing
        // an empty gallery would then write for nothing. In a replay, remove still keeps what was
        // there before it.
        this.remove(kind, ({ shared, slot }) => ({
          shared: shared.length > 0 ? [] : shared,
          slot: slot.length > 0 ? [] : slot,
        }))
      }
    },
  })

  /** By run. Every call has an instance of its own, and a page may hold several engines. */
  private static readonly beforeReplay = new WeakMap<AbortSignal, Partial<Record<UnlockKind, UnlockLists>>>()

  override render() {
    return { component: GalleryScreenView, props: {} }
  }

  /**
   * A stored value that is not an array is read as an empty list. One result has to serve for the
   * whole operation, since write compares it by identity with what the record function returns.
   */
  private listsOf(kind: UnlockKind): UnlockLists {
    const read = (scope: UnlockScope) => {
      const list: unknown = this.save.get(UNLOCK_FIELDS[kind][scope])
      return Array.isArray(list) ? list : []
    }
    return { shared: read('shared'), slot: read('slot') }
  }

  /** Loading a save adds again, so that what an update of the game unlocks on the way reaches older saves. */
  private add(kind: UnlockKind, add: (lists: UnlockLists, target: UnlockTarget) => UnlockLists): void {
    const lists = this.listsOf(kind)
    // Comes before the write below. Otherwise the note would contain the replay's own first entry,
    // which would then pass for one that the player already had.
    const beforeReplay = this.rememberBeforeReplay(kind, lists)
    // Any value other than "slot", including a setting that is not set, means "shared".
    const scope = this.context.settings.get('unlockScope') === 'slot' ? 'slot' : 'shared'
    this.write(kind, lists, add(lists, { scope, beforeReplay }))
  }

  /** Loading a save takes back only what the replay has added, never what the player has earned since. */
  private remove(kind: UnlockKind, remove: (lists: UnlockLists) => UnlockLists): void {
    const lists = this.listsOf(kind)
    // A removal may be the first call of a replay for its kind, so the note is taken here too.
    const before = this.rememberBeforeReplay(kind, lists)
    const left = remove(lists)
    // In play before is undefined, and the removal stands as it is. In a replay that found [a] and
    // has added b, a clear passes [a, b], [] and [a] to takeBack, which leaves a in the list.
    const taken = before && {
      shared: takeBack(lists.shared, left.shared, before.shared),
      slot: takeBack(lists.slot, left.slot, before.slot),
    }
    this.write(kind, lists, taken ?? left)
  }

  /** Returns the lists as the replay under way has found them; nothing in play. */
  private rememberBeforeReplay(kind: UnlockKind, lists: UnlockLists): UnlockLists | undefined {
    const { isRestoring, signal } = this.context.flow
    if (!isRestoring) return undefined
    // The signal serves as the key because it is the same for all calls of one run, and another
    // load brings a new one.
    const known = GalleryScreen.beforeReplay.get(signal)
    // The note already taken is spread last, so it wins over the current lists. If music was empty
    // at first and the replay has added a, the next call offers [a], but [] stays. The note holds
    // the lists themselves, not copies, so record functions must build new lists rather than
    // change the ones they are given.
    const before = { [kind]: lists, ...known }
    GalleryScreen.beforeReplay.set(signal, before)
    return before[kind]
  }

  /** Writes the lists that are new. A write to a shared list also writes the player's profile. */
  private write(kind: UnlockKind, lists: UnlockLists, changed: UnlockLists): void {
    // Both lists are checked, since one call may change both: a scene added to the slot's album
    // can also pass its characters on to the shared album of the same id.
    for (const target of ['shared', 'slot'] as const) {
      // The comparison is by identity, so a record function shows that nothing has changed by
      // returning the very list it was given.
      if (changed[target] !== lists[target]) this.save.set(UNLOCK_FIELDS[kind][target], [...changed[target]])
    }
  }
}
