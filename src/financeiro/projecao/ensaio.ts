/*
 * Simulates the cash balance when just some movements are paid or received. linhasDoEnsaio walks
 * the movements by date with one running balance, and simularPagamentos summarises those lines
 * into totals, lowest point and critical days. Movements left out stay in the list, carrying the
 * balance unchanged, so they can be counted as postponed. fraseDoEnsaio puts the summary into
 * words.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { MovimentoDeCaixa } from './movimentos'

export interface LinhaDoEnsaio {
  movimento: MovimentoDeCaixa
  conta: boolean
  saldoDepoisCentavos: number
  viraONegativo: boolean
  /** Foi este movimento que furou a reserva, sem chegar ao negativo. */
  abaixoDaReserva: boolean
}

interface Pedido {
  reservaCentavos?: number
  saldoInicialCentavos: number
  movimentos: readonly MovimentoDeCaixa[]
  /** Os ids que entram na conta; ausente, todos. */
  marcados?: ReadonlySet<string>
}

/**
 * A negative balance does not count here, as it has its own flag. With a reserve of 0 the answer
 * is always false.
 */
export const furaAReserva = (saldo: number, reserva: number): boolean => saldo >= 0 && saldo < reserva

function linhasDoEnsaio({ movimentos, marcados, saldoInicialCentavos }: Pedido, reserva: number): LinhaDoEnsaio[] {
  let saldo = saldoInicialCentavos
  // The filter makes a new array, so sorting leaves the caller's untouched. Movements on the same
  // day keep their given order, which can decide whether the balance dips below zero between them.
  return movimentos
    .filter(({ id }) => typeof id === 'string')
    .sort((a, b) => Number(a.data > b.data) - Number(a.data < b.data))
    .map(movimento => {
      const antes = saldo
      // Without a set every movement counts; with an empty set none does.
      const conta = marcados?.has(movimento.id) ?? true
      if (conta) saldo += Math.abs(movimento.valorCentavos) * (movimento.entrada ? 1 : -1)
      // Marks the crossing, not the state: 40.00 to -30.00 is marked, -30.00 to -50.00 is not. The
      // reserve flag below works alike, and a fall from above the reserve straight under zero sets
      // just this one.
      const viraONegativo = antes >= 0 && saldo < 0
      return {
        movimento,
        conta,
        saldoDepoisCentavos: saldo,
        viraONegativo,
        abaixoDaReserva: antes >= reserva && furaAReserva(saldo, reserva),
      }
    })
}

export function simularPagamentos(pedido: Pedido) {
  const { saldoInicialCentavos } = pedido
  // Absent or NaN becomes 0, and so does a negative reserve; 0 turns the reserve checks off.
  const reservaCentavos = Math.max(0, pedido.reservaCentavos || 0)
  const linhas = linhasDoEnsaio(pedido, reservaCentavos)
  // Days and the minimum come from counted lines, so a postponed movement cannot lend its date to
  // a result.
  const contadas = linhas.filter(({ conta }) => conta)
  // Splits the lines by counted or not and in or out; absolute values keep the totals positive
  // whatever sign the movement carries.
  const medir = (conta: boolean, entrada: boolean) => {
    const quais = linhas.filter(linha => linha.conta === conta && linha.movimento.entrada === entrada)
    return {
      quantas: quais.length,
      centavos: quais.reduce((soma, { movimento }) => soma + Math.abs(movimento.valorCentavos), 0),
    }
  }
  const pagas = medir(true, false)
  const adiadas = medir(false, false)
  const deFora = medir(false, true)
  // Starts from the initial balance, so receipts alone leave the minimum there, and menorSaldoEm,
  // which asks for less than the start, stays null.
  const menorSaldoCentavos = contadas.reduce(
    (menor, linha) => Math.min(menor, linha.saldoDepoisCentavos),
    saldoInicialCentavos,
  )
  const primeiroDia = (emQue: (linha: LinhaDoEnsaio) => boolean): Dia | null =>
    contadas.find(emQue)?.movimento.data ?? null
  // The final balance can come from the last line even if it is left out, since it carries the
  // running value. primeiroDiaAbaixoDaReserva tests the level, negatives included, unlike the
  // crossing flag on each line.
  return {
    linhas,
    saldoInicialCentavos,
    reservaCentavos,
    menorSaldoCentavos,
    saldoFinalCentavos: linhas.at(-1)?.saldoDepoisCentavos ?? saldoInicialCentavos,
    marcados: contadas.length,
    contasMarcadas: pagas.quantas,
    saidaMarcadaCentavos: pagas.centavos,
    entradaMarcadaCentavos: medir(true, true).centavos,
    adiados: linhas.length - contadas.length,
    contasAdiadas: adiadas.quantas,
    adiadoCentavos: adiadas.centavos,
    recebimentosDeFora: deFora.quantas,
    recebimentoDeForaCentavos: deFora.centavos,
    menorSaldoEm: primeiroDia(
      ({ saldoDepoisCentavos: saldo }) => saldo < saldoInicialCentavos && saldo === menorSaldoCentavos,
    ),
    primeiroDiaNegativo: primeiroDia(({ viraONegativo }) => viraONegativo),
    primeiroDiaAbaixoDaReserva: primeiroDia(
      ({ saldoDepoisCentavos: saldo }) => reservaCentavos > 0 && saldo < reservaCentavos,
    ),
  }
}

export type EnsaioDoCaixa = ReturnType<typeof simularPagamentos>

export function fraseDoEnsaio(ensaio: EnsaioDoCaixa): string {
  const reais = formatarCentavos
  const { primeiroDiaNegativo: negativo, primeiroDiaAbaixoDaReserva: furo } = ensaio
  // Pieces that don't apply are false or null and vanish in the filter. Going negative silences
  // the reserve piece, so the sentence gives one warning at a time.
  return [
    `Pagando ${ensaio.contasMarcadas} conta(s) de ${reais(ensaio.saidaMarcadaCentavos)}`,
    ensaio.entradaMarcadaCentavos > 0 && ` e recebendo ${reais(ensaio.entradaMarcadaCentavos)}`,
    `, o caixa termina em ${reais(ensaio.saldoFinalCentavos)}`,
    negativo && ` e fica NEGATIVO a partir de ${diaBr(negativo)}`,
    !negativo && furo && ` e fura a reserva de ${reais(ensaio.reservaCentavos)} em ${diaBr(furo)}`,
    '.',
    ensaio.contasAdiadas > 0 &&
      ` ${ensaio.contasAdiadas} conta(s) de ${reais(ensaio.adiadoCentavos)} ficaram de fora desta simulação — elas continuam devidas, e adiar aqui não muda o vencimento de nenhuma.`,
    ensaio.recebimentosDeFora > 0 &&
      ` ${ensaio.recebimentosDeFora} recebimento(s) de ${reais(ensaio.recebimentoDeForaCentavos)} saíram da conta: o caixa acima só acontece se esse dinheiro não entrar mesmo.`,
  ]
    .filter(Boolean)
    .join('')
}
