import { Suspense, useState } from 'react'
import { ehCelularOuTablet } from '@/data/pdf/entrega'
import { useAuth } from '@/sessao/contexto'
import { EmpresaProvider } from '../empresa/EmpresaProvider'
import { useSalas } from '../inicio/salas'
import { ambienteDoSuporte } from '../inicio/suporte'
import { Esperando } from '../inicio/telasDeBloqueio'
import { useConferenciaDaSessao } from '../sessao/useConferenciaDaSessao'
import { LayoutPrincipal } from './LayoutPrincipal'

/** Como o aplicativo, é de uma pessoa só e fecha a toda hora. Num computador, a janela própria pode ser de muitos. */
const abriuDaTelaInicialDoCelular = (): boolean =>
  matchMedia('(display-mode: standalone)').matches && ehCelularOuTablet(navigator)

/** Tudo o que está em "/app". */
export function EntradaDoApp() {
  const { isSuperAdmin, orgId, orgMeta } = useAuth()
  const { portaoDoSuporte: PortaoDoSuporte } = useSalas().pecas ?? {}
  // Uma vez só: um vídeo em tela cheia muda o que o navegador responde.
  const [daTelaInicial] = useState(abriuDaTelaInicialDoCelular)
  const podeMostrar = useConferenciaDaSessao(
    !daTelaInicial && orgMeta?.sessaoAoFecharNavegador !== 'manter',
    // Uma aba aberta ao lado acabaria com a sessão das duas, e com os avisos. O console, esse, pede sempre a senha.
    daTelaInicial && !isSuperAdmin,
  )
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
