import './estilo.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { iniciarMedicao } from '@/data/medicao/iniciar'
import { aplicarCorLembrada } from '@/shell/identidade/aplicar'
import { Aplicacao } from '@/shell/inicio/Aplicacao'
import { registrarTrabalhador } from '@/shell/sessao/registrarTrabalhador'
import { vigiarNovaVersao } from '@/shell/sessao/versao'
import { salas } from './telas'

aplicarCorLembrada()
iniciarMedicao()
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Aplicacao salas={salas} />
  </StrictMode>,
)
vigiarNovaVersao()
void registrarTrabalhador()
