import { Suspense } from 'react'
import { useAuth } from '@/sessao/contexto'
import { EmpresaProvider } from '../empresa/EmpresaProvider'
import { useSalas } from '../inicio/salas'
import { ambienteDoSuporte } from '../inicio/suporte'
import { Esperando } from '../inicio/telasDeBloqueio'
import { useConferenciaDaSessao } from '../sessao/useConferenciaDaSessao'
import { LayoutPrincipal } from './LayoutPrincipal'

/** Tudo o que está em "/app". */
export function EntradaDoApp() {
  const { isSuperAdmin, orgId, orgMeta } = useAuth()
  const { portaoDoSuporte: PortaoDoSuporte } = useSalas().pecas ?? {}
  const podeMostrar = useConferenciaDaSessao(orgMeta?.sessaoAoFecharNavegador !== 'manter')
  if (!podeMostrar) return <Esperando />

  const escritorio = (
    <EmpresaProvider>
      <LayoutPrincipal />
    </EmpresaProvider>
  )
  if (!PortaoDoSuporte || !isSuperAdmin || ambienteDoSuporte() !== orgId) return escritorio
  return (
    <Suspense fallback={<Esperando />}>
      <PortaoDoSuporte telaCheia recarregarAoLiberar>
        {escritorio}
      </PortaoDoSuporte>
    </Suspense>
  )
}
