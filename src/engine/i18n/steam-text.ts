// Apart from the other interface texts, because only the Steam panel of the desktop player needs them.

const LOCALES = ['zh-TW', 'ja-JP', 'en-US'] as const

/** By Chinese source text, the translations in the order of `LOCALES`. */
const MESSAGES: Readonly<Record<string, readonly [string, string, string]>> = {
  '游戏内 Steam 面板': ['遊戲內 Steam 面板', 'ゲーム内 Steam パネル', 'In-game Steam panel'],
  'Steam 面板语言': ['Steam 面板語言', 'Steam パネルの言語', 'Steam panel language'],
  '关闭 Steam 面板': ['關閉 Steam 面板', 'Steam パネルを閉じる', 'Close the Steam panel'],
  连接诊断: ['連線診斷', '接続診断', 'Connection diagnostics'],
  'Steam 云存档': ['Steam 雲端存檔', 'Steam クラウドセーブ', 'Steam Cloud saves'],

  已连接: ['已連線', '接続済み', 'Connected'],
  不可用: ['無法使用', '利用できません', 'Unavailable'],
  未启用: ['未啟用', '無効', 'Off'],
  等待同步: ['等待同步', '同期待ち', 'Waiting to sync'],
  已同步: ['已同步', '同期済み', 'Synced'],
  存在存档冲突: ['存檔有衝突', 'セーブデータが競合しています', 'Some saves conflict'],
  操作失败: ['操作失敗', '操作に失敗しました', 'That did not work'],
  操作完成: ['操作完成', '完了しました', 'Done'],
  '更改将在下次启动游戏时生效。': [
    '變更將在下次啟動遊戲時生效。',
    '変更は次回のゲーム起動時に反映されます。',
    'The change takes effect the next time the game starts.',
  ],

  待同步成就: ['待同步成就', '同期待ちの実績', 'Achievements to deliver'],
  原生接口: ['原生介面', 'ネイティブ連携', 'Native interface'],
  'Steam 浮层': ['Steam 內嵌介面', 'Steam オーバーレイ', 'Steam overlay'],
  'Steam 已连接，但覆盖层尚未就绪。请确认 Steam 覆盖层已开启，稍等几秒后刷新状态。仍不可用时，可尝试从 Steam 库启动以排查加载问题。':
    [
      'Steam 已連線，但內嵌介面尚未就緒。請確認已開啟 Steam 內嵌介面，稍候幾秒再重新整理狀態。若仍無法使用，可嘗試從 Steam 收藏庫啟動遊戲以排查載入問題。',
      'Steam に接続していますが、オーバーレイの準備ができていません。Steam オーバーレイが有効なことを確認し、数秒待ってから状態を更新してください。それでも使えない場合は、Steam ライブラリから起動してみてください。',
      'Steam is connected, but its overlay is not ready. Check that the Steam overlay is switched on, wait a few seconds and refresh. If it stays unavailable, try starting the game from your Steam library.',
    ],
  重新连接: ['重新連線', '再接続', 'Reconnect'],
  刷新状态: ['重新整理狀態', '状態を更新', 'Refresh'],
  复制诊断: ['複製診斷', '診断をコピー', 'Copy diagnostics'],
  诊断已复制: ['已複製診斷', '診断をコピーしました', 'Diagnostics copied'],
  'Steam 商店': ['Steam 商店', 'Steam ストア', 'Steam store'],
  'Steam 社区': ['Steam 社群', 'Steam コミュニティ', 'Steam community'],
  'Steam 成就': ['Steam 成就', 'Steam 実績', 'Steam achievements'],
  '保存到 Steam 截图库': ['儲存到 Steam 螢幕擷圖', 'Steam のスクリーンショットに保存', 'Save to Steam screenshots'],

  上次同步: ['上次同步', '前回の同期', 'Last sync'],
  立即同步: ['立即同步', '今すぐ同期', 'Sync now'],
  导入原有本地存档: ['匯入原有本機存檔', '以前のローカルセーブを取り込む', 'Import earlier local saves'],
  '将原有本地存档复制到当前 Steam 账号？原文件会保留，已有槽位不会覆盖。': [
    '要將原有本機存檔複製到目前的 Steam 帳號嗎？原檔案會保留，已有的欄位不會被覆蓋。',
    '以前のローカルセーブを現在の Steam アカウントにコピーしますか？元のファイルは残り、使用中のスロットは上書きされません。',
    'Copy your earlier local saves to this Steam account? The originals are kept, and no slot in use is overwritten.',
  ],
  导入离线游玩存档: ['匯入離線遊玩存檔', 'オフラインのセーブを取り込む', 'Import offline saves'],
  '将未连接 Steam 时的存档复制到当前账号？原文件会保留，已有槽位不会覆盖。': [
    '要將未連線 Steam 時的存檔複製到目前的帳號嗎？原檔案會保留，已有的欄位不會被覆蓋。',
    'Steam に接続していない間のセーブを現在のアカウントにコピーしますか？元のファイルは残り、使用中のスロットは上書きされません。',
    'Copy the saves made without Steam to this account? The originals are kept, and no slot in use is overwritten.',
  ],
  '云端和本地冲突副本均已保留。': [
    '雲端與本機的衝突副本均已保留。',
    'クラウドとローカルの両方のコピーが残されています。',
    'Both the cloud copy and the local copy have been kept.',
  ],
  使用本地存档: ['使用本機存檔', 'ローカルのセーブを使う', 'Use the local save'],
  下次启动使用云存档: [
    '下次啟動使用雲端存檔',
    '次回起動時にクラウドのセーブを使う',
    'Use the cloud save from the next start',
  ],
}

/** By locale, then by source text. */
export const STEAM_FEATURE_DICTIONARIES: ReadonlyMap<string, ReadonlyMap<string, string>> = new Map(
  LOCALES.map((locale, index) => [
    locale,
    new Map(Object.entries(MESSAGES).map(([source, translations]) => [source, translations[index] ?? source])),
  ]),
)

/** The panel has a language choice of its own, so this starts no localisation of the page. */
export function translateSteamTools(text: string, locale: string): string {
  // The text must equal a key of `MESSAGES` character for character; no placeholders or contexts
  // are handled here. For `已连接` and `ja-JP`, the locale's index 1 picked the second translation
  // when the maps were built, so the answer is `接続済み`. A locale without a map, such as `zh-CN` or
  // `de-DE`, and a text without an entry both give back the Chinese source, so the panel has
  // something to show in either case. A new locale therefore needs a place in `LOCALES` and a
  // translation at the same position in each tuple.
  return STEAM_FEATURE_DICTIONARIES.get(locale)?.get(text) ?? text
}
