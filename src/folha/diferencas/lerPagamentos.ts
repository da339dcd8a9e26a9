/*
 * Gathers what was paid in a month: closed payrolls, complementary ones, terminations and the
 * entries that refer to those payrolls. It reads through the `ler` it is handed, headers first and
 * then the lines that carry their ids, and joins the two. The closed payroll headers are the
 * exception: the caller brings them, and they are only filtered here.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { Ler } from '@/data/leituras/colecoes'
import type { Pagamentos } from '../calculo/outrosPagamentos'
import { comAsLinhas, filtrosDasRescisoes } from '../calculo/registrosDaFolha'
import { sePagouNoMes } from '../fechamento/partesDoPagamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../folhaFechada'
import { COLECAO_RESCISOES } from '../rescisao/rescisaoConfirmada'
import { COMPLEMENTAR_COM_LINHAS } from './folhaComplementar'
import type { CabecalhoDaComplementar, FolhaComplementar, LinhaDaComplementar } from './tipos'

/**
 * With no headers there is nothing to look for, so the query is skipped and the list comes back
 * empty.
 */
async function lerLinhas<Linha>(ler: Ler, colecao: string, cabecalhos: readonly { id: string }[]) {
  const ids = cabecalhos.map(({ id }) => id)
  return ids.length ? ler<LinhaGuardada<Linha> & { id: string }>(colecao, ['registroId', 'in', ids]) : []
}

export async function lerComplementares(ler: Ler, ...filtros: Filtro[]): Promise<FolhaComplementar[]> {
  const { colecao, linhas } = COMPLEMENTAR_COM_LINHAS
  const cabecalhos = await ler<CabecalhoDaComplementar>(colecao, ...filtros)
  return comAsLinhas(cabecalhos, await lerLinhas<LinhaDaComplementar>(ler, linhas, cabecalhos))
}

/**
 * Both ends are included, and ISO days compare as text in date order: for 2024-02 the range runs
 * from 2024-02-01 to 2024-02-29.
 */
export const filtrosDasPagasNoMes = (mes: Mes): Filtro[] => [
  ['pagamentoEm', '>=', `${mes}-01`],
  ['pagamentoEm', '<=', ultimoDiaDoMes(mes)],
]

/** As que se pagam no mês, e as que o corrigem, pagas depois: nele se podem declarar umas e outras. */
export async function lerComplementaresDoMes(ler: Ler, mes: Mes): Promise<FolhaComplementar[]> {
  const [pagasNele, queOCorrigem] = await Promise.all([
    lerComplementares(ler, ...filtrosDasPagasNoMes(mes)),
    lerComplementares(ler, ['competencia', '==', mes]),
  ])
  // Joined without removing repeats: `linhaDaComplementar` refuses a payment day inside the month
  // being corrected, so one made by it cannot match both queries.
  return [...pagasNele, ...queOCorrigem]
}

export const lerRescisoesDoMes = (ler: Ler, mes: Mes) =>
  ler(COLECAO_RESCISOES, ...filtrosDasRescisoes(mesAnterior(mes), mes))

/** O que se pagou no mês: o IRRF de mais um pagamento soma-se a ele. */
export async function lerPagamentos(ler: Ler, mes: Mes, fechadas: readonly CabecalhoDaFolha[]): Promise<Pagamentos> {
  const semODia = [mesAnterior(mes), mes]
  // A reopened payroll does not count. With a payment day, that day decides; without one, the
  // payroll counts for its own month and the next, so for 2024-05 both 2024-04 and 2024-05 get in.
  const pagas = fechadas.filter(
    ({ competencia, pagaDesde, pagamentoEm, reabertaEm }) =>
      !reabertaEm && (pagamentoEm ? sePagouNoMes({ pagaDesde, pagamentoEm }, mes) : semODia.includes(competencia)),
  )
  const meses = [...new Set(pagas.map(({ competencia }) => competencia))]
  return {
    devolucoes: meses.length ? await ler('lancamentos_previa', ['referencia', 'in', meses]) : [],
    fechadas: comAsLinhas(pagas, await lerLinhas<LinhaDaFolhaFechada>(ler, FOLHA_COM_LINHAS.linhas, pagas)),
    complementares: await lerComplementares(ler, ...filtrosDasPagasNoMes(mes)),
    rescisoes: await lerRescisoesDoMes(ler, mes),
  }
}
