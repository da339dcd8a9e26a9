import { useState } from 'react'
import { createBrowserRouter, RouterProvider } from 'react-router'
import { AvisoDaFilaOffline } from '../../data/offline/AvisoDaFilaOffline'
import { ProvedorDeAvisos } from '../../data/ui/avisos/toasts'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { CorDoSistema } from '../identidade/CorDoSistema'
import { AuthProvider } from './AuthProvider'
import { rotasDe } from './rotas'
import { ContextoDasSalas, type Salas } from './salas'

/** A página inteira: quem entrou envolve todas as rotas, e uma falha de desenho nunca deixa a tela branca. */
export function Aplicacao({ salas }: { salas: Salas }) {
  const [roteador] = useState(() => createBrowserRouter(rotasDe(salas)))
  return (
    <ErrorBoundary>
      <ContextoDasSalas value={salas}>
        <AuthProvider>
          <CorDoSistema />
          <ProvedorDeAvisos>
            <RouterProvider router={roteador} />
          </ProvedorDeAvisos>
          <AvisoDaFilaOffline />
        </AuthProvider>
      </ContextoDasSalas>
    </ErrorBoundary>
  )
}
