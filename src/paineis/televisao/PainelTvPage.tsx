/*
 * Serves the television page: it reads the configuration, picks the panel named in the address
 * from those open to the user's role, and plays it in the panel's own company. Theme variables go
 * on the outer element, so the refusal message gets the same colours as the player. Company
 * providers wrap the chart and panel context, which in turn wraps the player.
 */
import { type ReactNode, useMemo } from 'react'
import { useParams } from 'react-router'
import { useEmpresa } from '@/sessao/empresa'
import { EmpresaFixa, EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { usePapelNoPainel } from '../inicio/useLeituraDeColecao'
import { ChaoDoPainelProvider } from '../quadro/chao/ChaoDoPainel'
import { estiloDosGraficos, paletaDaTv, variaveisDaTv } from '../quadro/cores/temaDaTv'
import { useConfigDoPainel } from '../quadro/useConfigDoPainel'
import { paineisDoPapel, painelDoEndereco } from './paineisDoPapel'
import { ReprodutorDaTv } from './ReprodutorDaTv'

const SemAcesso = () => (
  <div className="flex min-h-dvh flex-col items-center justify-center gap-2 p-6 text-center">
    <h1 className="text-2xl font-semibold">Este login não tem acesso à empresa desta televisão</h1>
    <p className="max-w-2xl text-lg text-(--tv-texto2)">
      Em Usuários & Permissões, libere a empresa para o usuário da TV — ou, em Administração → Layout da TV, escolha
      outra empresa para este painel.
    </p>
  </div>
)

function DaEmpresa({ empresaId, children }: { empresaId: string; children: ReactNode }) {
  const { usaFiltroDeEmpresa, haEmpresas, empresasVisiveis } = useEmpresa()
  // Refuses a panel whose company this login cannot see. The check is skipped when the panel names
  // no company, when the company filter is not in use or when there are no companies to compare
  // with.
  if (empresaId && usaFiltroDeEmpresa && haEmpresas && !empresasVisiveis.some(({ id }) => id === empresaId))
    return <SemAcesso />
  return <EmpresaFixa empresaId={empresaId}>{children}</EmpresaFixa>
}

export function PainelTvPage() {
  // Undefined when the address names no panel; painelDoEndereco receives it as it is.
  const { painel: pedido } = useParams()
  const { config, carregando, erro } = useConfigDoPainel()
  const papel = usePapelNoPainel()
  const { corPrimaria, nomeExibicao, logoDataUrl } = useIdentidadeVisual()
  // The palette feeds the CSS variables and the highlight colour, and the chart style derives from
  // the same two inputs, so they are recomputed together.
  const tema = useMemo(() => {
    const paleta = paletaDaTv(config, corPrimaria)
    return { paleta, estilo: estiloDosGraficos({ config, corDaMarca: corPrimaria, tv: true }) }
  }, [config, corPrimaria])
  const paineis = useMemo(() => paineisDoPapel(config, papel), [config, papel])
  const painel = painelDoEndereco(paineis, pedido)
  // Stays blank while the configuration loads, but a loading error does not hold the screen back:
  // the panel plays with whatever config is at hand. The key on the player remounts it when the
  // panel changes, so the rotation and measured height of one panel do not leak into the next.
  return (
    <div className="h-dvh overflow-hidden bg-(--tv-fundo) text-(--tv-texto)" style={variaveisDaTv(tema.paleta)}>
      {painel && !(carregando && !erro) && (
        <EmpresaProvider>
          <DaEmpresa empresaId={painel.empresaId}>
            <ChaoDoPainelProvider modo="tv" estilo={tema.estilo}>
              <ReprodutorDaTv
                key={painel.id}
                paineis={paineis}
                painel={painel}
                marca={{ nome: nomeExibicao, logo: logoDataUrl }}
                cor={tema.paleta.destaque}
              />
            </ChaoDoPainelProvider>
          </DaEmpresa>
        </EmpresaProvider>
      )}
    </div>
  )
}
