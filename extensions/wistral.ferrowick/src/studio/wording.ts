interface InspectorTexts {
  label: string
  prompt: string
  empty: string
  unavailable: string
  missing: string
}

const ENGLISH: InspectorTexts = {
  label: 'Item',
  prompt: 'Select an item',
  empty: 'No items available',
  unavailable: 'Cannot read the item collection',
  missing: 'Selected item not found',
}

const 文案 = new Map<string, InspectorTexts>([
  [
    'zh-CN',
    {
      label: '物品',
      prompt: '请选择物品',
      empty: '没有可选物品',
      unavailable: '无法读取物品集合',
      missing: '找不到当前物品',
    },
  ],
  [
    'zh-TW',
    {
      label: '物品',
      prompt: '請選擇物品',
      empty: '沒有可選的物品',
      unavailable: '無法讀取物品集合',
      missing: '找不到目前的物品',
    },
  ],
  [
    'ja-JP',
    {
      label: 'アイテム',
      prompt: 'アイテムを選択',
      empty: '選択できるアイテムがありません',
      unavailable: 'アイテムのコレクションを読み込めません',
      missing: '選択中のアイテムが見つかりません',
    },
  ],
  ['en-US', ENGLISH],
  [
    'ar-SA',
    {
      label: 'العنصر',
      prompt: 'اختر عنصرًا',
      empty: 'لا توجد عناصر متاحة',
      unavailable: 'تعذّرت قراءة مجموعة العناصر',
      missing: 'لم يُعثر على العنصر المحدد',
    },
  ],
  [
    'de-DE',
    {
      label: 'Gegenstand',
      prompt: 'Gegenstand auswählen',
      empty: 'Keine Gegenstände verfügbar',
      unavailable: 'Die Gegenstandssammlung konnte nicht gelesen werden',
      missing: 'Ausgewählter Gegenstand nicht gefunden',
    },
  ],
  [
    'fr-FR',
    {
      label: 'Objet',
      prompt: 'Choisir un objet',
      empty: 'Aucun objet disponible',
      unavailable: 'Impossible de lire la collection d’objets',
      missing: 'Objet sélectionné introuvable',
    },
  ],
  [
    'it-IT',
    {
      label: 'Oggetto',
      prompt: 'Seleziona un oggetto',
      empty: 'Nessun oggetto disponibile',
      unavailable: 'Impossibile leggere la raccolta di oggetti',
      missing: 'Oggetto selezionato non trovato',
    },
  ],
])

/** `locale` is a code of the studio's interface. */
export const inspectorTexts = (locale: string): InspectorTexts => 文案.get(locale) ?? ENGLISH
