import { Suspense, useState } from 'react'
import { createBrowserRouter, RouterProvider } from 'react-router'
import { AvisoDaFilaOffline } from '@/data/offline/AvisoDaFilaOffline'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ouvirOVoltar } from '@/data/ui/janelas/voltarFechaJanela'
import { AMBIENTE_DO_CONTADOR } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { AvisoDaHora } from '../aparelho/AvisoDaHora'
import { useHoraDoServidor } from '../aparelho/useHoraDoServidor'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { AuthProvider } from './AuthProvider'
import { CorDoSistema } from './molduras'
import { rotasDe } from './rotas'
import { ContextoDasSalas, type Salas, useSalas } from './salas'
import { telasDaPessoa } from './telasDaPessoa'
import { useTelasNoAparelho } from './useTelasNoAparelho'

/** Só quem entrou tem um ambiente para dar a cor; os outros não baixam o que a lê, e o portal tem o seu jeito, mais leve. */
function CorDoAmbiente() {
  const { user, portal, contador, orgId } = useAuth()
  if (!user || portal || (contador && orgId === AMBIENTE_DO_CONTADOR)) return null
  return (
    <ErrorBoundary discreta>
      <Suspense>
        <CorDoSistema />
      </Suspense>
    </ErrorBoundary>
  )
}

/** Quem entrou abre neste aparelho, sem rede, também as telas em que nunca esteve. */
function TelasDeQuemEntrou() {
  const quem = useAuth()
  const salas = useSalas()
  useTelasNoAparelho(quem.uid, quem.carregando ? [] : telasDaPessoa(quem, salas))
  return null
}

/** A hora de uma ronda, de uma visita ou de um abastecimento é prova: não pode ser a de um telefone errado. */
function HoraCerta() {
  return useHoraDoServidor() && <AvisoDaHora />
}

/** A página inteira: quem entrou envolve todas as rotas, e uma falha de desenho nunca deixa a tela branca. */
export function Aplicacao({ salas }: { salas: Salas }) {
  const [roteador] = useState(() => {
    ouvirOVoltar()
    return createBrowserRouter(rotasDe(salas))
  })
  return (
    <ErrorBoundary>
      <ContextoDasSalas value={salas}>
        <AuthProvider>
          <CorDoAmbiente />
          <TelasDeQuemEntrou />
          <HoraCerta />
          <ProvedorDeAvisos>
            <RouterProvider router={roteador} />
          </ProvedorDeAvisos>
          <AvisoDaFilaOffline />
        </AuthProvider>
      </ContextoDasSalas>
    </ErrorBoundary>
  )
}
