/*
 * Starts the application in the browser. The global styles and the side-effect import come first,
 * then the page-wide helpers are called, then React renders the tree with the table of screens,
 * and the watch for a new version begins last.
 */
import './estilo.css'
import '@/shell/inicio/oQueFaltaAoNavegador'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { iniciarMedicao } from '@/data/medicao/iniciar'
import { vigiarCliquesDesviados } from '@/data/ui/janelas/cliqueDesviado'
import { vigiarCliquesRepetidos } from '@/data/ui/janelas/cliqueRepetido'
import { vigiarFocoPerdido } from '@/data/ui/janelas/focoPerdido'
import { mostrarTextoCortado } from '@/data/ui/pagina/textoCortado'
import { conviverComOTradutor } from '@/data/ui/pagina/tradutor'
import { aplicarCorLembrada } from '@/shell/identidade/aplicar'
import { Aplicacao } from '@/shell/inicio/Aplicacao'
import { vigiarNovaVersao } from '@/shell/sessao/versao'
import { salas } from './telas'

aplicarCorLembrada()
iniciarMedicao()
vigiarCliquesDesviados()
vigiarCliquesRepetidos()
vigiarFocoPerdido()
mostrarTextoCortado()
conviverComOTradutor()
// The page must contain an element with id 'root', or createRoot throws.
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Aplicacao salas={salas} />
  </StrictMode>,
)
vigiarNovaVersao()
