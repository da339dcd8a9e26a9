/*
 * Finds the payroll batches that are prepared and already due, and turns them into one link per
 * month. The query narrows by state, then the company of the panel and the due date are applied in
 * memory. Loading and error travel beside the list in leitura.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Andamento } from '@/data/leituras/colecoes'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { LoteDaFolha } from '@/financeiro/checkup/registrosDoCheckup'
import { vencimentoDoLote } from '@/folha/contas/pedidoDaFolha'
import { enderecoDaPreFolha } from '@/folha/enderecoDaPreFolha'
import { usePainel } from '../../quadro/chao/usePainel'

interface FolhaPorLancar {
  mes: Mes
  /** Onde se lança. */
  para: string
}

/** As que já é dia de pagar e ainda não são contas a pagar. A parede, que qualquer um vê, não lê a folha. */
export function useFolhasPorLancar(): { folhas: readonly FolhaPorLancar[]; leitura: Andamento } {
  const { modo, hoje, empresaDoRecorte } = usePainel()
  // In TV mode the hook still runs, as React requires, but with no collection to read.
  const { data, ...leitura } = useCollection<LoteDaFolha>(
    modo === 'tv' ? semColecao : 'folha_pedidos',
    onde('estado', '==', 'preparado'),
  )
  // Due today already counts.
  const vencidos = data.filter(
    lote => passaNaEmpresa(lote.empresaId, empresaDoRecorte) && vencimentoDoLote(lote) <= hoje,
  )
  // A month with a single batch links straight to its company; with several, the link carries
  // none. Grouping leaves each month once, so the sort never meets a tie.
  return {
    folhas: [...agruparPor(vencidos, ({ competencia }) => competencia)]
      .map(([mes, lotes]) => ({ mes, para: enderecoDaPreFolha(mes, lotes.length === 1 ? lotes[0]!.empresaId : null) }))
      .sort((a, b) => (a.mes < b.mes ? -1 : 1)),
    leitura: seTiverAcesso(leitura),
  }
}
