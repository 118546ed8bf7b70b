import styles from './boot-screen.module.css'

interface BootScreenProps {
  message: string
  error: string
  onRetry: () => void
}

export function BootScreen({ message, error, onRetry }: BootScreenProps) {
  return (
    <main className={styles.screen}>
      <svg className={styles.mark} viewBox="0 0 48 48" aria-hidden="true">
        <circle cx="24" cy="24" r="22" />
        <path d="M24 14v13m0 7v.01" />
      </svg>
      <h1 className={styles.message}>{message}</h1>
      <p className={styles.error} role="alert">
        {error}
      </p>
      <button className={styles.retry} type="button" onClick={onRetry}>
        重试
      </button>
    </main>
  )
}
