import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { Pagamentos } from '../calculo/outrosPagamentos'
import { comAsLinhas, filtrosDasRescisoes } from '../calculo/registrosDaFolha'
import { sePagouNoMes } from '../fechamento/partesDoPagamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { COLECAO_RESCISOES, type Rescisao } from '../rescisao/rescisaoConfirmada'
import { COMPLEMENTAR_COM_LINHAS } from './folhaComplementar'
import type { CabecalhoDaComplementar, FolhaComplementar, LinhaDaComplementar } from './tipos'

/** A página e o servidor leem o mesmo, cada um pelo seu caminho. */
export type Buscar = <T>(colecao: string, ...filtros: Filtro[]) => Promise<(T & { id: string })[]>

async function lerLinhas<Linha>(buscar: Buscar, colecao: string, cabecalhos: readonly { id: string }[]) {
  const ids = cabecalhos.map(({ id }) => id)
  return ids.length ? buscar<LinhaGuardada<Linha>>(colecao, ['registroId', 'in', ids]) : []
}

export async function lerComplementares(buscar: Buscar, ...filtros: Filtro[]): Promise<FolhaComplementar[]> {
  const { colecao, linhas } = COMPLEMENTAR_COM_LINHAS
  const cabecalhos = await buscar<CabecalhoDaComplementar>(colecao, ...filtros)
  return comAsLinhas(cabecalhos, await lerLinhas<LinhaDaComplementar>(buscar, linhas, cabecalhos))
}

/** O que se pagou no mês: o IRRF de mais um pagamento soma-se a ele. */
export async function lerPagamentos(
  buscar: Buscar,
  mes: Mes,
  fechadas: readonly CabecalhoDaFolha[],
): Promise<Pagamentos> {
  const semODia = [mesAnterior(mes), mes]
  const pagas = fechadas.filter(
    ({ competencia, pagaDesde, pagamentoEm, reabertaEm }) =>
      !reabertaEm && (pagamentoEm ? sePagouNoMes({ pagaDesde, pagamentoEm }, mes) : semODia.includes(competencia)),
  )
  const meses = [...new Set(pagas.map(({ competencia }) => competencia))]
  return {
    devolucoes: meses.length ? await buscar<LancamentoDaPrevia>('lancamentos_previa', ['referencia', 'in', meses]) : [],
    fechadas: comAsLinhas(pagas, await lerLinhas<LinhaDaFolhaFechada>(buscar, FOLHA_COM_LINHAS.linhas, pagas)),
    complementares: await lerComplementares(
      buscar,
      ['pagamentoEm', '>=', `${mes}-01`],
      ['pagamentoEm', '<=', ultimoDiaDoMes(mes)],
    ),
    rescisoes: await buscar<Rescisao>(COLECAO_RESCISOES, ...filtrosDasRescisoes(mesAnterior(mes), mes)),
  }
}
