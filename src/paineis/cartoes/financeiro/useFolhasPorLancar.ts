import { onde } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Andamento } from '@/data/leituras/colecoes'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { LoteDaFolha } from '@/financeiro/checkup/registrosDoCheckup'
import { vencimentoDoLote } from '@/financeiro/custoDaFolha/pedidoDaFolha'
import { usePainel } from '../../quadro/chao/usePainel'

/** As que já é dia de pagar e ainda não são contas a pagar. A parede, que qualquer um vê, não lê a folha. */
export function useFolhasPorLancar(): { folhas: readonly Mes[]; leitura: Andamento } {
  const { modo, hoje, empresaDoRecorte } = usePainel()
  const { data, ...leitura } = useCollection<LoteDaFolha>(
    modo === 'tv' ? semColecao : 'folha_pedidos',
    onde('estado', '==', 'preparado'),
  )
  const vencidos = data.filter(
    lote => passaNaEmpresa(lote.empresaId, empresaDoRecorte) && vencimentoDoLote(lote) <= hoje,
  )
  return {
    folhas: [...new Set(vencidos.map(({ competencia }) => competencia))].sort(),
    leitura: seTiverAcesso(leitura),
  }
}
