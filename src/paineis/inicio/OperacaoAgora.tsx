/*
 * Home screen for roles without one of their own: a title, the notices and the dashboard. It reads
 * the panel config, derives the chart style and the arrangement from it, and then draws
 * PainelMontado if an arrangement could be read or GradeDeBlocos if not. Both sit inside
 * ChaoDoPainelProvider, which receives the mode and style.
 */
import { Tv } from 'lucide-react'
import { useMemo } from 'react'
import { Link } from 'react-router'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { lerArranjo } from '../quadro/arranjo/arranjo'
import { ChaoDoPainelProvider } from '../quadro/chao/ChaoDoPainel'
import { estiloDosGraficos } from '../quadro/cores/temaDaTv'
import { useConfigDoPainel } from '../quadro/useConfigDoPainel'
import { AvisoDeCorrecoes } from './AvisoDeCorrecoes'
import { GradeDeBlocos } from './GradeDeBlocos'
import { PainelMontado } from './PainelArranjado'
import { PrimeiroPasso } from './PrimeiroPasso'
import { usePapelNoPainel } from './useLeituraDeColecao'

export function OperacaoAgora() {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const { config, carregando, erro } = useConfigDoPainel()
  // Only GradeDeBlocos takes this as a prop; PainelMontado calls the same hook itself.
  const papel = usePapelNoPainel()
  const { corPrimaria } = useIdentidadeVisual()
  const estilo = useMemo(() => estiloDosGraficos({ config, corDaMarca: corPrimaria, tv: false }), [config, corPrimaria])
  // Memoised on config so the arrangement keeps its identity between renders; PainelMontado uses
  // it as a memo dependency.
  const arranjo = useMemo(() => lerArranjo(config?.arranjo), [config])
  // PrimeiroPasso is limited to Admin here, while AvisoDeCorrecoes makes its own decision. Both
  // stand outside the loading branch and can appear before the config arrives. If the read fails,
  // the skeleton gives way to the dashboard with whatever config there is, since both layouts
  // accept null.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="A operação agora"
        subtitulo={
          podeAbrir(role, 'painel-inicial', permissoes, isSuperAdmin)
            ? 'O que precisa de alguém hoje. Cada bloco desta tela se liga e se ordena em Administração → Painel Inicial.'
            : 'O que precisa de alguém hoje.'
        }
        acoes={
          <Link
            to="/tv"
            className="alvo inline-flex items-center gap-2 text-sm font-medium text-marca-700 hover:underline"
          >
            <Tv aria-hidden size={16} /> Ver na televisão
          </Link>
        }
      />
      {role === 'Admin' && <PrimeiroPasso />}
      <AvisoDeCorrecoes />
      {carregando && !erro ? (
        <Esqueleto linhas={6} altura="h-16" />
      ) : (
        <ChaoDoPainelProvider modo="tela" estilo={estilo}>
          {arranjo ? (
            <PainelMontado arranjo={arranjo} config={config} />
          ) : (
            <GradeDeBlocos config={config} papel={papel} />
          )}
        </ChaoDoPainelProvider>
      )}
    </Pagina>
  )
}
