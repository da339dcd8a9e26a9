/*
 * Works out where a grouped charge stands by matching its stored lines with the invoices as they
 * are now. Each line gets a balance, the money that came in since grouping and a situation; the
 * sums over the lines then give the state of the whole charge. A reduced form of that result can
 * be kept in `resumo`, from which lists get balance and state without having the invoices. The
 * same per-line figures decide whether a charge may still be undone. The current day always comes
 * in as an argument.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { faturaCancelada } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { recebidoDaFatura } from '../../fatura/dinheiroDaFatura'
import { faturaContestada } from '../../fatura/faturaContestada'
import { paraCentavos } from '../../fatura/leitura'
import { diaDePagamentoPrevisto } from '../../fatura/vencimento'
import { saldoSePagoEm } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'
import {
  type CobrancaAgrupada,
  type EstadoDaCobranca,
  type FaturasPorId,
  type LinhaDaCobranca,
  MINIMO_DO_MOTIVO_PARA_DESFAZER,
} from './tipos'

export const SITUACOES_DA_LINHA = {
  sumiu: 'Não existe mais',
  cancelada: 'Cancelada',
  paga: 'Paga',
  parcial: 'Recebida em parte',
  aberta: 'Em aberto',
} as const

/**
 * A stored line plus what its invoice says now. The inherited fields stay as they were stored at
 * grouping.
 */
export interface LinhaDeAgora extends LinhaDaCobranca {
  saldoAgoraCentavos: number
  recebidoDesdeCentavos: number
  situacao: keyof typeof SITUACOES_DA_LINHA
}

export type SituacaoDaCobranca = ReturnType<typeof situacaoDaCobranca>

/**
 * `||` rather than `??`, so an empty number also falls back to the invoice id.
 */
export const numeroDaLinha = ({ numero, faturaId }: Pick<LinhaDaCobranca, 'numero' | 'faturaId'>): string =>
  numero || faturaId

/**
 * Text key for sorting: ISO days compare correctly as text, and a line without a valid due date
 * gets 9999-12-31 and goes last. Ties fall to competence, number and id. The `\0` sorts below
 * every other character, so '90' comes before '900'; numbers compare as text, so '10' comes before
 * '9'.
 */
const ordemDe = ({ vencimentoOriginal, competencia, numero, faturaId }: LinhaDaCobranca) =>
  [ehDiaIso(vencimentoOriginal) ? vencimentoOriginal : '9999-12-31', competencia, numero, faturaId].join('\0')

/** A que vencia antes recebe primeiro. */
export const ordenarLinhasDaCobranca = (linhas: readonly LinhaDaCobranca[]): LinhaDaCobranca[] =>
  linhas.toSorted((a, b) => (ordemDe(a) < ordemDe(b) ? -1 : 1))

/**
 * What the invoice has received in total, less what it had already received when grouped: 300,00
 * now and 100,00 before gives 200,00. If a reversal brings the total below the earlier figure, the
 * result stays at zero. A line whose invoice is gone also counts zero.
 */
const recebidoDesde = (linha: LinhaDaCobranca, fatura: Fatura | undefined): number =>
  fatura ? Math.max(0, recebidoDaFatura(fatura) - paraCentavos(linha.pagoAntesCentavos)) : 0

function linhaDeAgora(linha: LinhaDaCobranca, fatura: Fatura | undefined, dia: Dia): LinhaDeAgora {
  const recebidoDesdeCentavos = recebidoDesde(linha, fatura)
  // A missing or cancelled invoice weighs nothing in the balance, but a cancelled one still
  // reports money received since grouping, which keeps counting in the charge's total received.
  if (!fatura || faturaCancelada(fatura))
    return { ...linha, recebidoDesdeCentavos, saldoAgoraCentavos: 0, situacao: fatura ? 'cancelada' : 'sumiu' }
  const saldoAgoraCentavos = saldoSePagoEm(fatura, dia)
  // A zero balance wins over money received, so an invoice settled in full is 'paga' and not
  // 'parcial'.
  const situacao = !saldoAgoraCentavos ? 'paga' : recebidoDesdeCentavos ? 'parcial' : 'aberta'
  return { ...linha, recebidoDesdeCentavos, saldoAgoraCentavos, situacao }
}

/**
 * The order of the tests is the rule. Undone beats everything, and paid beats partly received. A
 * charge partly received stays 'parcial' even after its due date. On the due date itself it is
 * still 'aberta', because only an earlier day counts as overdue.
 */
function estadoDe(
  { status, vencimento }: CobrancaAgrupada,
  saldo: number,
  recebeu: boolean,
  hoje: Dia,
): EstadoDaCobranca {
  if (status === 'desfeita') return 'desfeita'
  if (saldo <= 0) return 'paga'
  if (recebeu) return 'parcial'
  return ehDiaIso(vencimento) && vencimento < hoje ? 'vencida' : 'aberta'
}

export function situacaoDaCobranca(cobranca: CobrancaAgrupada, faturas: FaturasPorId, hoje: Dia) {
  // One day serves all lines, and it starts from the due date of the charge, not from those of the
  // invoices.
  const dia = diaDePagamentoPrevisto({ dataVencimento: cobranca.vencimento }, hoje)
  const linhas = ordenarLinhasDaCobranca(cobranca.faturas).map(linha =>
    linhaDeAgora(linha, faturas.get(linha.faturaId), dia),
  )
  const saldoCentavos = linhas.reduce((soma, linha) => soma + linha.saldoAgoraCentavos, 0)
  const recebidoDesdeCentavos = linhas.reduce((soma, linha) => soma + linha.recebidoDesdeCentavos, 0)
  // A string adds one warning and `[]` adds none. A missing invoice is reported whatever the
  // status of the charge; a cancelled one only while the charge is active.
  const avisos = linhas.flatMap(linha => {
    if (linha.situacao === 'sumiu')
      return `a fatura ${numeroDaLinha(linha)} não existe mais — desfaça e refaça esta cobrança`
    return linha.situacao === 'cancelada' && cobranca.status === 'ativa'
      ? `a fatura ${numeroDaLinha(linha)} foi CANCELADA depois de agrupada — a cobrança não a cobra mais; desfaça e refaça para o papel ficar certo`
      : []
  })
  return {
    estado: estadoDe(cobranca, saldoCentavos, recebidoDesdeCentavos > 0, hoje),
    totalOriginalCentavos: paraCentavos(cobranca.totalCentavos),
    saldoCentavos,
    recebidoDesdeCentavos,
    linhas,
    avisos,
  }
}

/**
 * Returns the same fields as `CobrancaAgrupada.resumo`, with the balances keyed by invoice id.
 */
export function resumoDaCobranca(cobranca: CobrancaAgrupada, faturas: FaturasPorId, hoje: Dia) {
  const { estado, saldoCentavos, linhas } = situacaoDaCobranca(cobranca, faturas, hoje)
  return {
    estado,
    saldoCentavos,
    saldos: Object.fromEntries(linhas.map(uma => [uma.faturaId, uma.saldoAgoraCentavos])),
  }
}

/**
 * `??` keeps a stored balance of zero, so a paid charge does not go back to showing its full
 * total. The total serves only when there is no summary yet.
 */
export const saldoPeloResumo = ({ resumo, totalCentavos }: CobrancaAgrupada): number =>
  resumo?.saldoCentavos ?? totalCentavos

/** O resumo pode ser de outro dia; o vencimento passa sozinho. */
export const estadoPeloResumo = (cobranca: CobrancaAgrupada, hoje: Dia): EstadoDaCobranca =>
  estadoDe(cobranca, saldoPeloResumo(cobranca), cobranca.resumo?.estado === 'parcial', hoje)

/**
 * Null means the charge can be undone; otherwise the text is the reason to show. The checks run
 * from cheapest to dearest, and the first that fails answers alone.
 */
export function motivoParaNaoDesfazer(
  cobranca: CobrancaAgrupada,
  faturas: FaturasPorId,
  motivo: string,
): string | null {
  if (cobranca.status === 'desfeita') return 'Esta cobrança já foi desfeita.'
  // Spaces at the ends do not count towards the minimum.
  if (motivo.trim().length < MINIMO_DO_MOTIVO_PARA_DESFAZER)
    return `Diga por que está desfazendo (pelo menos ${MINIMO_DO_MOTIVO_PARA_DESFAZER} letras) — fica na trilha da cobrança.`
  for (const linha of ordenarLinhasDaCobranca(cobranca.faturas)) {
    // Only money that came in after grouping blocks the undoing; what was paid before belongs to
    // the invoice alone. With several such lines, the message names the one that fell due first.
    const recebido = recebidoDesde(linha, faturas.get(linha.faturaId))
    if (recebido)
      return `Já entrou dinheiro por esta cobrança (fatura ${numeroDaLinha(linha)}: ${formatarCentavos(recebido)}). Estorne o recebimento antes de desfazer — senão o dinheiro fica sem cobrança que o explique.`
  }
  return null
}

/** A cobrança na forma de uma fatura. O que o cliente contesta numa das dela segura o pagamento de todas. */
export const capaComoFatura = (
  { numero, empresaId, vencimento, faturaIds }: CobrancaAgrupada,
  totalCentavos: number,
  faturas: FaturasPorId,
): Fatura => ({
  id: numero,
  numero,
  clienteId: '',
  empresaId,
  valorCentavos: totalCentavos,
  dataVencimento: vencimento,
  status: 'Emitida',
  contestacao: faturaIds.flatMap(id => faturas.get(id) ?? []).find(faturaContestada)?.contestacao,
})
