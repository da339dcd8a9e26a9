import { createBrowserRouter, RouterProvider } from 'react-router'
import { ProvedorDeAvisos } from '../../data/ui/avisos/toasts'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { CorDoSistema } from '../identidade/CorDoSistema'
import { AuthProvider } from './AuthProvider'
import { rotas } from './rotas'
import { ContextoDasSalas, type Salas } from './salas'

const roteador = createBrowserRouter(rotas)

/** A página inteira: quem entrou envolve todas as rotas, e uma falha de desenho nunca deixa a tela branca. */
export const Aplicacao = ({ salas }: { salas: Salas }) => (
  <ErrorBoundary>
    <ContextoDasSalas value={salas}>
      <AuthProvider>
        <CorDoSistema />
        <ProvedorDeAvisos>
          <RouterProvider router={roteador} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </ContextoDasSalas>
  </ErrorBoundary>
)
