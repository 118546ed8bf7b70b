import { createRoot } from 'react-dom/client'
import { PlayerApp } from './player-app'

const mountPoint = document.getElementById('app')
if (!mountPoint) throw new Error('缺少 #app 挂载点')
// No StrictMode: its second mount would make every drawing surface twice.
createRoot(mountPoint).render(<PlayerApp />)
