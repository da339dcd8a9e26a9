/*
 * Turns the nights of a period, their daily fees and their invoices into dated cash movements, and
 * finds how far the running balance drops below zero. movimentosDoPeriodo builds the list;
 * necessidadeDeCaixa walks it in day order and yields the amount and day that
 * fraseDaNecessidadeDeCaixa words, while agruparMovimentosDeCaixa folds the same list into display
 * rows. An invoice may also cover nights outside the period, so its money is scaled by the share
 * of its subtotal that belongs to the nights asked for. Today is passed in as an argument, so the
 * same input gives the same dates.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoDaFaturaDeEvento } from '../faturas/fatura'
import { recebimentosDaFaturaDeEvento } from '../faturas/faturaDeEventoComoFatura'
import { diariaConta, type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import { type RemessasPorId, saidaDaDiaria } from '../remessas/estadoDasDiarias'
import type { Evento } from '../tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../tiposDaNoite'

export interface MovimentoDeCaixa {
  id: string
  descricao: string
  /**
   * The direction of the money lives here, not in the sign of valorCentavos: necessidadeDeCaixa
   * adds the amount when this is true and subtracts it otherwise.
   */
  entrada: boolean
  valorCentavos: number
  situacao: SituacaoDoPagamento | 'recebido' | 'a receber'
  nota: string
  /** "folha": uma diária. */
  origem: 'folha' | 'fatura'
  /** Quando o dinheiro se mexeu, ou deve se mexer. */
  dia: Dia
}

export interface GrupoDeMovimentos
  extends Pick<MovimentoDeCaixa, 'descricao' | 'entrada' | 'valorCentavos' | 'situacao' | 'nota'> {
  chave: string
  quantos: number
}

/**
 * A paid fee falls on the local day of its payment. An unpaid one falls on the later of its night
 * and today, so an old debt still weighs on the balance from today on instead of in the past.
 */
const diaDoPagamento = ({ pagoEm, data }: PresencaDeEvento, hoje: Dia): Dia =>
  pagoEm ? diaNoFuso(pagoEm) : data > hoje ? data : hoje

const COBRAM: ReadonlySet<FaturaDeEvento['status']> = new Set(['emitida', 'paga'])

/** A parte de uma fatura que é das noites do período; as outras noites dela contam no período delas. */
function parteDoPeriodo({ itens, subtotalCentavos }: FaturaDeEvento, noites: ReadonlySet<string>): number {
  // The result is a fraction, not an amount: 45000 of a 90000 subtotal gives 0.5. A zero subtotal
  // gives 0, which avoids dividing by zero.
  const daqui = itens.filter(({ eventoId }) => noites.has(eventoId))
  return subtotalCentavos ? daqui.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0) / subtotalCentavos : 0
}

/** O que a casa ainda deve de cada noite que já se cobrou. */
export const faltaReceberPorNoite = (faturas: readonly FaturaDeEvento[]): ReadonlyMap<string, number> =>
  new Map(
    faturas
      .filter(({ status }) => COBRAM.has(status))
      .flatMap(fatura =>
        fatura.eventoIds.map(id => {
          // Each night is treated as a period of one, so the open balance is split in proportion
          // to the night's items. With 83630 still open and a share of 1, the night owes 83630; a
          // fully paid invoice puts 0 in the map, which callers must tell apart from a missing
          // night.
          const parte = parteDoPeriodo(fatura, new Set([id]))
          return [id, Math.round(saldoDaFaturaDeEvento(fatura) * parte)] as const
        }),
      ),
  )

/** As das noites do período. */
export function diariasQueContam(
  eventos: readonly Evento[],
  presencas: readonly PresencaDeEvento[],
): PresencaDeEvento[] {
  const noites = mapaPorId(eventos)
  // A presence whose night is not among the given events is dropped before diariaConta is asked,
  // so the list of events sets the limits of the period.
  return presencas.filter(presenca => {
    const noite = noites.get(presenca.eventoId)
    return !!noite && diariaConta(noite, presenca)
  })
}

/**
 * Yields one movement per receipt plus one for the open balance. The two shares are separate
 * because a cancelled night keeps what was received but expects nothing more.
 */
function movimentosDaFatura(
  fatura: FaturaDeEvento,
  { recebida, porReceber }: { recebida: number; porReceber: number },
  hoje: Dia,
): MovimentoDeCaixa[] {
  const { id, numero, clienteNome, dataVencimento } = fatura
  const comum = { entrada: true, origem: 'fatura', descricao: `Fatura ${numero} — ${clienteNome}` } as const
  const movimentos: MovimentoDeCaixa[] = [
    ...recebimentosDaFaturaDeEvento(fatura).map(
      ({ em, valorCentavos }, i): MovimentoDeCaixa => ({
        ...comum,
        id: `${id}-recebido-${i}`,
        valorCentavos: Math.round(valorCentavos * recebida),
        situacao: 'recebido',
        nota: `em ${diaBr(em)}`,
        dia: em,
      }),
    ),
    {
      ...comum,
      id: `${id}-a-receber`,
      valorCentavos: Math.round(saldoDaFaturaDeEvento(fatura) * porReceber),
      situacao: 'a receber',
      nota: `${dataVencimento < hoje ? 'venceu' : 'vence'} em ${diaBr(dataVencimento)}`,
      // O que já venceu e não entrou não pagou diária nenhuma.
      dia: dataVencimento < hoje ? hoje : dataVencimento,
    },
  ]
  // Removes zero amounts, such as the open balance of a settled invoice or the share of an invoice
  // with no night in the period.
  return movimentos.filter(({ valorCentavos }) => valorCentavos > 0)
}

/** O que as noites do período tiram do caixa e põem nele. */
export function movimentosDoPeriodo(
  eventos: readonly Evento[],
  presencas: readonly PresencaDeEvento[],
  faturas: readonly FaturaDeEvento[],
  remessas: RemessasPorId,
  hoje: Dia,
): MovimentoDeCaixa[] {
  // Both sets feed parteDoPeriodo: all nights for money already received, and only those not
  // cancelled for money still expected.
  const todas = new Set(eventos.map(({ id }) => id))
  const vivas = new Set(eventos.filter(({ status }) => status !== 'Cancelado').map(({ id }) => id))
  // The filter looks at the agreed fee, but the movement carries the amount from saidaDaDiaria,
  // which can be lower once a remittance has a receipt with deductions.
  const diarias = diariasQueContam(eventos, presencas)
    .filter(({ diariaCentavos = 0 }) => diariaCentavos > 0)
    .map(
      (presenca): MovimentoDeCaixa => ({
        id: presenca.id,
        descricao: `Diária — ${presenca.prestadorNome} (${presenca.localNome})`,
        entrada: false,
        valorCentavos: saidaDaDiaria(presenca, remessas).valorCentavos,
        situacao: situacaoDoPagamentoDaPresenca(presenca),
        nota: '',
        origem: 'folha',
        dia: diaDoPagamento(presenca, hoje),
      }),
    )
  // Da cancelada fica o que entrou: desconta-se da seguinte.
  const recebimentos = faturas.flatMap(fatura => {
    const partes = { recebida: parteDoPeriodo(fatura, todas), porReceber: parteDoPeriodo(fatura, vivas) }
    return movimentosDaFatura(fatura, partes, hoje)
  })
  return [...diarias, ...recebimentos]
}

/** O fundo do poço: quanto a empresa tem de pôr do próprio caixa, e em que dia. */
export function necessidadeDeCaixa(movimentos: readonly MovimentoDeCaixa[]): { valorCentavos: number; dia: Dia | '' } {
  // Days compare correctly as text because they are written year first. The order matters: the
  // lowest point depends on which money moves before which.
  const dias = [...agruparPor(movimentos, ({ dia }) => dia)].sort(([a], [b]) => (a < b ? -1 : 1))
  let saldo = 0
  let fundo = { valorCentavos: 0, dia: '' }
  for (const [dia, doDia] of dias) {
    // The whole day is netted before the low point is checked, so money in and out on the same day
    // offset each other whatever their order in the list.
    for (const { entrada, valorCentavos } of doDia) saldo += entrada ? valorCentavos : -valorCentavos
    // Strictly greater keeps the earliest day when the same depth is reached twice. With 5000 in
    // on one day and 30000 out on the next, the balance is -25000 and the result is 25000 on that
    // second day. If the balance never goes negative, the result stays 0 with an empty day.
    if (-saldo > fundo.valorCentavos) fundo = { valorCentavos: -saldo, dia }
  }
  return fundo
}

export function fraseDaNecessidadeDeCaixa(valorCentavos: number, dia: Dia | ''): string {
  // Written as a negated comparison so that NaN takes this branch too, along with zero and
  // negatives.
  if (!(valorCentavos > 0))
    return 'A operação se paga dentro do período: o que entra das casas cobre as diárias sem precisar de caixa próprio.'
  const quando = dia ? ` (fundo do poço em ${diaBr(dia)})` : ''
  return `A operação precisa de ${formatarCentavos(valorCentavos)} de caixa próprio${quando} — é o que você banca entre pagar a equipe e a casa pagar a fatura. Margem boa com giro maior que o caixa quebra empresa lucrativa.`
}

/**
 * Captures the last pair of parentheses in the text, so one in the worker's name, ahead of the
 * house, is not taken for the house. It depends on how movimentosDoPeriodo words the description.
 */
const ENTRE_PARENTESES = /\(([^()]*)\)[^()]*$/

/** As diárias de uma casa na mesma situação são uma linha só. */
export function agruparMovimentosDeCaixa(movimentos: readonly MovimentoDeCaixa[]): GrupoDeMovimentos[] {
  const casaDe = ({ descricao }: MovimentoDeCaixa) => ENTRE_PARENTESES.exec(descricao)?.[1] ?? ''
  // Fees share a key when house and situation match. Invoice movements, and fees whose id starts
  // with "ext-", get a key of their own from their id and so stay as single rows.
  const grupos = agruparPor(movimentos, movimento =>
    movimento.origem === 'folha' && !movimento.id.startsWith('ext-')
      ? `folha|${casaDe(movimento)}|${movimento.situacao}`
      : `um|${movimento.id}`,
  )
  return [...grupos]
    .map(([chave, juntos]): GrupoDeMovimentos => {
      const primeiro = juntos[0]!
      const { entrada, situacao, nota } = primeiro
      const casa = casaDe(primeiro)
      const diarias = `Diárias${casa && ` — ${casa}`}${juntos.length > 1 ? ` · ${juntos.length} pessoas` : ''}`
      return {
        chave,
        entrada,
        situacao,
        nota,
        descricao: chave.startsWith('folha|') ? diarias : primeiro.descricao,
        valorCentavos: juntos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
        quantos: juntos.length,
      }
    })
    .sort((a, b) => b.valorCentavos - a.valorCentavos)
}
