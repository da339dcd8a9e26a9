/*
 * Mounts the showcase page on the raiz element, inside the provider its sections need to raise
 * notices.
 */
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import '@/estilo.css'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { VitrinePage } from './VitrinePage'

createRoot(document.getElementById('raiz')!).render(
  <StrictMode>
    <ProvedorDeAvisos>
      <main>
        <VitrinePage />
      </main>
    </ProvedorDeAvisos>
  </StrictMode>,
)
