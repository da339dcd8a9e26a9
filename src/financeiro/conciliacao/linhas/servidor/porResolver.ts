/*
 * Gathers the bank lines still marked `pendente`, for the account being worked on and for the
 * others. The first reader prefers the saved reconciliation and falls back to synced transactions,
 * while the second looks at saved reconciliations alone.
 */
import type { Dia } from '@/data/calendario/dias'
import type { TransacaoSincronizada } from '../../../conectar/tipos'
import type { ContaFinanceira } from '../../../contas/tipos'
import { linhasDoArquivo } from '../../casar/jaFeitas'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { lerCarimbados, lerLotes, lerSessaoAberta } from '../../casar/servidor/mesa'
import type { LinhaDoExtrato } from '../../casar/tipos'

/** As linhas da conta que ainda ninguém resolveu: as da conciliação salva ou, sem ela, as que a ligação com o banco trouxe. */
export async function lerPorResolver(mesa: LinhaNaMesa, desde: Dia): Promise<LinhaDoExtrato[]> {
  const { t, raiz, linha, conta, fila } = mesa
  // A line without an account has no neighbours to look through.
  if (!conta) return []
  const lerAsDoBanco = async () => {
    const transacoes = await t.buscar<TransacaoSincronizada>(`${raiz}/bancos_transacoes`, {
      filtros: [
        ['contaId', '==', conta.id],
        ['data', '>=', desde],
        ['data', '<=', linha.data],
      ],
    })
    // Transactions marked with `sumiuEm` are left out before lines are built from the rest.
    const aVista = transacoes.filter(({ sumiuEm }) => !sumiuEm)
    return linhasDoArquivo({ ...(await lerCarimbados(mesa, [desde, linha.data])), transacoes: aVista, conta })
  }
  // `desde` limits the fallback alone: lines from a saved reconciliation come back whatever their
  // date.
  const linhas = fila ? (await lerLotes(mesa, fila.cabecalho)).flatMap(lote => lote.linhas) : await lerAsDoBanco()
  return linhas.filter(({ estado }) => estado === 'pendente')
}

/** As que esperam por alguém nas conciliações salvas das outras contas. */
export async function lerPorResolverNoutras(mesa: LinhaNaMesa, contas: readonly ContaFinanceira[]) {
  const filas = await Promise.all(contas.filter(({ id }) => id !== mesa.conta?.id).map(um => lerSessaoAberta(mesa, um)))
  // An account with no open session contributes nothing. The lines kept gain their `contaId`,
  // since the flattened list mixes accounts.
  return filas.flatMap(fila =>
    (fila?.lotes ?? [])
      .flatMap(({ linhas }) => linhas)
      .filter(({ estado }) => estado === 'pendente')
      .map(linha => ({ ...linha, contaId: fila!.cabecalho.contaId })),
  )
}
