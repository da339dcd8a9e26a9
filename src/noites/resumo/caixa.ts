/*
 * Turns the nights of a period into dated cash movements, money out for daily pay and money in
 * from invoices, then answers two questions about them. movimentosDoPeriodo builds the list that
 * the other functions read. necessidadeDeCaixa walks it day by day to find the lowest running
 * balance, and fraseDaNecessidadeDeCaixa puts that result into words. agruparMovimentosDeCaixa
 * folds the same list into display lines, reading the house back out of the description text, so
 * the wording of a daily-pay description is part of the contract between the two. Amounts are
 * whole cents, and nothing is kept between calls.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Evento } from '@/eventos/tipos'
import { saldoDaFaturaDeEvento } from '../faturas/fatura'
import { type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import type { FaturaDeEvento, PresencaDeEvento } from '../tipos'

export interface MovimentoDeCaixa {
  id: string
  descricao: string
  entrada: boolean
  /**
   * Positive in both directions; entrada alone says whether it adds to or takes from the balance.
   */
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
  /**
   * Starts with "folha|" for merged daily pay and "um|" for a movement that stands alone; the
   * prefix later decides which description the line gets.
   */
  chave: string
  quantos: number
}

/**
 * Paid work falls on the day it was paid. Unpaid work falls on the later of the night and today,
 * so a debt from 2026-10-20 seen on 2026-10-23 counts on the 23rd and never in the past.
 */
const diaDoPagamento = ({ pagoEm, data }: PresencaDeEvento, hoje: Dia): Dia =>
  pagoEm ? diaNoFuso(pagoEm) : data > hoje ? data : hoje

/** A parte de uma fatura que é das noites do período; as outras noites dela contam no período delas. */
function parteDoPeriodo({ itens, subtotalCentavos }: FaturaDeEvento, noites: ReadonlySet<string>): number {
  const daqui = itens.filter(({ eventoId }) => noites.has(eventoId))
  // Items of 45,000 in the period over a subtotal of 90,000 give 0.5. A zero subtotal gives 0
  // instead of a division by zero, and the invoice then yields no movements.
  return subtotalCentavos ? daqui.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0) / subtotalCentavos : 0
}

/**
 * Splits one invoice into what came in and what is still owed, each scaled by parte and rounded to
 * whole cents on its own. With parte 0.5, 10,000 paid becomes 5,000 and 80,000 owed becomes
 * 40,000. The id suffixes keep the two apart when they are grouped by id.
 */
function movimentosDaFatura(fatura: FaturaDeEvento, parte: number): MovimentoDeCaixa[] {
  const { id, numero, clienteNome, valorPagoCentavos = 0, pagoEm, ultimoRecebimentoEm, dataVencimento } = fatura
  const comum = { entrada: true, origem: 'fatura', descricao: `Fatura ${numero} — ${clienteNome}` } as const
  const falta = saldoDaFaturaDeEvento(fatura)
  const movimentos: MovimentoDeCaixa[] = [
    {
      ...comum,
      id: `${id}-recebido`,
      valorCentavos: Math.round(valorPagoCentavos * parte),
      situacao: 'recebido',
      nota: '',
      dia: pagoEm ?? ultimoRecebimentoEm ?? dataVencimento,
    },
    {
      ...comum,
      id: `${id}-a-receber`,
      valorCentavos: Math.round(falta * parte),
      situacao: 'a receber',
      nota: `vence em ${diaBr(dataVencimento)}`,
      dia: dataVencimento,
    },
  ]
  // Drops the empty half of an unpaid or settled invoice, and both halves when none of its items
  // belong to the period.
  return movimentos.filter(({ valorCentavos }) => valorCentavos > 0)
}

/** O que as noites do período tiram do caixa e põem nele. */
export function movimentosDoPeriodo(
  eventos: readonly Evento[],
  presencas: readonly PresencaDeEvento[],
  faturas: readonly FaturaDeEvento[],
  hoje: Dia,
): MovimentoDeCaixa[] {
  // A cancelled night is left out here, which removes its daily pay and its share of any invoice
  // at once.
  const noites = new Set(eventos.filter(({ status }) => status !== 'Cancelado').map(({ id }) => id))
  // The filter on diariaCentavos is what makes the non-null assertion below hold: a missing or
  // zero amount never reaches the map.
  const diarias = presencas
    .filter(({ eventoId, diariaCentavos = 0 }) => noites.has(eventoId) && diariaCentavos > 0)
    .map(
      (presenca): MovimentoDeCaixa => ({
        id: presenca.id,
        descricao: `Diária — ${presenca.prestadorNome} (${presenca.localNome})`,
        entrada: false,
        valorCentavos: presenca.diariaCentavos!,
        situacao: situacaoDoPagamentoDaPresenca(presenca),
        nota: '',
        origem: 'folha',
        dia: diaDoPagamento(presenca, hoje),
      }),
    )
  const recebimentos = faturas
    .filter(({ status }) => status === 'emitida' || status === 'paga')
    .flatMap(fatura => movimentosDaFatura(fatura, parteDoPeriodo(fatura, noites)))
  return [...diarias, ...recebimentos]
}

/** O fundo do poço: quanto a empresa tem de pôr do próprio caixa, e em que dia. */
export function necessidadeDeCaixa(movimentos: readonly MovimentoDeCaixa[]): { valorCentavos: number; dia: Dia | '' } {
  // The balance only means something in date order, and the list arrives with all daily pay ahead
  // of the invoices.
  const dias = [...agruparPor(movimentos, ({ dia }) => dia)].sort(([a], [b]) => (a < b ? -1 : 1))
  let saldo = 0
  let fundo = { valorCentavos: 0, dia: '' }
  for (const [dia, doDia] of dias) {
    for (const { entrada, valorCentavos } of doDia) saldo += entrada ? valorCentavos : -valorCentavos
    // Checked once the whole day is summed, so the order within a day has no effect. With +5,000,
    // then -30,000, then +40,000 on three days, the balance runs 5,000, -25,000, 15,000 and the
    // result is 25,000 on the second day. The strict comparison keeps the earliest day on a tie; a
    // balance that never drops below zero leaves 0 and an empty day.
    if (-saldo > fundo.valorCentavos) fundo = { valorCentavos: -saldo, dia }
  }
  return fundo
}

export function fraseDaNecessidadeDeCaixa(valorCentavos: number, dia: Dia | ''): string {
  // Written as a negation so that NaN also takes this branch.
  if (!(valorCentavos > 0))
    return 'A operação se paga dentro do período: o que entra das casas cobre as diárias sem precisar de caixa próprio.'
  const quando = dia ? ` (fundo do poço em ${diaBr(dia)})` : ''
  return `A operação precisa de ${formatarCentavos(valorCentavos)} de caixa próprio${quando} — é o que você banca entre pagar a equipe e a casa pagar a fatura. Margem boa com giro maior que o caixa quebra empresa lucrativa.`
}

/**
 * Captures the last pair of parentheses: "Diária — Ana (DJ) (Clube)" gives "Clube", even though
 * the person's name has a pair of its own.
 */
const ENTRE_PARENTESES = /\(([^()]*)\)[^()]*$/

/** As diárias de uma casa na mesma situação são uma linha só. */
export function agruparMovimentosDeCaixa(movimentos: readonly MovimentoDeCaixa[]): GrupoDeMovimentos[] {
  const casaDe = ({ descricao }: MovimentoDeCaixa) => ENTRE_PARENTESES.exec(descricao)?.[1] ?? ''
  // Situation is part of the key, so paid and unpaid work at one house stay on separate lines.
  // Invoices, and daily pay whose id starts with "ext-", are keyed by id and keep their own
  // description.
  const grupos = agruparPor(movimentos, movimento =>
    movimento.origem === 'folha' && !movimento.id.startsWith('ext-')
      ? `folha|${casaDe(movimento)}|${movimento.situacao}`
      : `um|${movimento.id}`,
  )
  return [...grupos]
    .map(([chave, juntos]): GrupoDeMovimentos => {
      const primeiro = juntos[0]!
      // Taking these from the first movement is enough: a merged group shares its situation
      // through the key, and movimentosDoPeriodo gives all daily pay the same entrada and nota.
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
