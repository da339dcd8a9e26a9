import './estilo.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { Aplicacao } from './shell/inicio/Aplicacao'
import { salas } from './telas'

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Aplicacao salas={salas} />
  </StrictMode>,
)
