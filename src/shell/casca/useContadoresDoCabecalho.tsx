/*
 * Gathers menu counts from two kinds of source. Approvals are read here, while the reconciliation
 * and message numbers are pushed up through `aoContar` by counter components taken from
 * `useSalas`. Those components live in `contagem`, so the two states stay at zero until it is
 * rendered and they report.
 */
import { onde } from '@nuvem/cliente/banco'
import { Suspense, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { papeisDaEquipe, papelSuprimentos } from '@/sessao/permissoes/papeis'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { useSalas } from '../inicio/salas'

/** Quanto espera por esta pessoa em algumas telas do menu. `contagem` tem de estar na tela: é ela que conta pelas salas. */
export function useContadoresDoCabecalho() {
  const { uid, ator, isSuperAdmin } = useAuth()
  // `pecas` may be undefined, and then neither counter is mounted.
  const { contadorDaConciliacao: DaConciliacao, contadorDasMensagens: DasMensagens } = useSalas().pecas ?? {}
  const [conciliacao, setConciliacao] = useState(0)
  const [mensagens, setMensagens] = useState(0)
  const decide = !!uid && !isSuperAdmin && !!ator && temPapel(ator, ...papeisDaEquipe, papelSuprimentos)
  const { data: pedidos } = useCollection(
    decide ? 'aprovacoes' : semColecao,
    onde('aprovadores', 'array-contains', uid ?? ''),
  )
  const contadores: Readonly<Record<string, number>> = {
    conciliacao,
    mensagens,
    aprovacoes: decide ? pedidos.length : 0,
  }
  // Each counter has its own boundary and Suspense, so one that fails or is still loading does not
  // take the other down.
  const contagem = (
    <>
      <ErrorBoundary discreta>
        <Suspense>{DaConciliacao && <DaConciliacao aoContar={setConciliacao} />}</Suspense>
      </ErrorBoundary>
      <ErrorBoundary discreta>
        <Suspense>{DasMensagens && <DasMensagens aoContar={setMensagens} />}</Suspense>
      </ErrorBoundary>
    </>
  )
  return { contadores, contagem }
}
