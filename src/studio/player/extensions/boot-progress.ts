type ListingProgress = { kind: 'listing' } & (
  | { status: 'loading' }
  | { status: 'success' | 'skipped'; total: number }
  | { status: 'failed'; total: number; error: string }
)

export type ExtensionOutcome =
  { status: 'success'; name: string } | { status: 'skipped'; reason: string } | { status: 'failed'; error: string }

type ExtensionProgress = {
  kind: 'extension'
  extensionId: string
  /** Its place in the listing, from 1. */
  current: number
  total: number
} & ({ status: 'loading' } | ExtensionOutcome)

/** A skipped extension counts neither as loaded nor as failed. */
type SummaryProgress = { kind: 'summary'; status: 'success'; loaded: number; failed: number; total: number }

export type ExtensionBootStep = ListingProgress | ExtensionProgress | SummaryProgress

export type ExtensionBootProgress = ExtensionBootStep & { label: string }

const LISTING_LABELS = { loading: '读取扩展清单', skipped: '未发现扩展清单', failed: '扩展清单读取失败' }
const EXTENSION_LABELS = { success: '扩展已加载', skipped: '扩展被跳过', failed: '扩展加载失败' }

export function labelOf(step: ExtensionBootStep): string {
  switch (step.kind) {
    case 'listing':
      return step.status === 'success' ? `发现 ${step.total} 个扩展` : LISTING_LABELS[step.status]
    case 'extension':
      return step.status === 'loading' ? `加载扩展 ${step.current}/${step.total}` : EXTENSION_LABELS[step.status]
    case 'summary':
      return '扩展加载完成'
  }
}
