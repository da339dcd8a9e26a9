/*
 * Turns the lines of a cash rehearsal into a table with one column per day, week or month and one
 * row per nature of money in or out. quadroDoCaixa first drops the lines without a valid ISO day,
 * then builds the columns in date order, because the balance runs from one to the next. Empty
 * columns may then be hidden, and the remaining ones go to fileiras, whose cells follow the same
 * order. Postponed outflows are summed apart and don't touch the balance.
 */
import { type Dia, ehDiaIso, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { mesCurto } from '../plano/tela/mesCurto'
import { furaAReserva, type LinhaDoEnsaio } from './ensaio'
import type { MovimentoDeCaixa } from './movimentos'
import { CHAVE_DO_PERIODO, type PassoDoCaixa } from './projetarCaixa'

const ROTULO_DA_ORIGEM: Record<MovimentoDeCaixa['origem'], string> = {
  fatura: 'Recebimentos de clientes',
  despesa: 'Outras contas a pagar',
  folha: 'Folha, encargos e benefícios',
  tributo: 'Tributos estimados',
}

export const PERIODO_DA_CHAVE: Record<PassoDoCaixa, (chave: string) => Periodo & { rotulo: string }> = {
  dia: dia => ({ de: dia, ate: dia, rotulo: diaEMes(dia) }),
  // A week's key is its first day, so the end is six days later: 2026-03-02 covers up to
  // 2026-03-08.
  semana: de => ({ de, ate: somarDias(de, 6), rotulo: `${diaEMes(de)} a ${diaEMes(somarDias(de, 6))}` }),
  mes: mes => ({ de: `${mes}-01`, ate: ultimoDiaDoMes(mes), rotulo: mesCurto(mes) }),
}

interface Pedido {
  passo: PassoDoCaixa
  natureza?: (movimento: MovimentoDeCaixa) => string | undefined
  reservaCentavos?: number
  saldoInicialCentavos: number
  linhas: readonly LinhaDoEnsaio[]
  dias: readonly Dia[]
  hoje: Dia
  esconderVazias?: boolean
}

/**
 * Adds absolute values in centavos, so the sign of valorCentavos doesn't matter: direction comes
 * from movimento.entrada, through the predicate.
 */
const somar = (linhas: readonly LinhaDoEnsaio[], vale: (linha: LinhaDoEnsaio) => boolean) =>
  linhas.reduce((soma, linha) => soma + (vale(linha) ? Math.abs(linha.movimento.valorCentavos) : 0), 0)

const contada = ({ conta }: LinhaDoEnsaio) => conta
const entra = ({ conta, movimento }: LinhaDoEnsaio) => conta && movimento.entrada
const sai = ({ conta, movimento }: LinhaDoEnsaio) => conta && !movimento.entrada
/**
 * Only an outflow left out of the count is postponed. An inflow left out enters no sum, but stays
 * among the lines of its cell and in the column's count of movements.
 */
const adiada = ({ conta, movimento }: LinhaDoEnsaio) => !conta && !movimento.entrada

const porPeriodo = (linhas: readonly LinhaDoEnsaio[], passo: PassoDoCaixa) =>
  agruparPor(linhas, ({ movimento }) => CHAVE_DO_PERIODO[passo](movimento.data))

function colunasDoQuadro({ passo, linhas, dias, hoje, saldoInicialCentavos, reservaCentavos = 0 }: Pedido) {
  const porChave = porPeriodo(linhas, passo)
  let saldoCentavos = saldoInicialCentavos
  // Keys come from the requested days and from the lines, so a movement outside `dias` still gets
  // its column. They are ISO text, so a plain sort is date order, which the running balance needs:
  // starting at 100, a first column with 50 in and 80 out closes at 70, and the second starts from
  // there.
  return [...new Set([...dias.map(CHAVE_DO_PERIODO[passo]), ...porChave.keys()])].sort().map(chave => {
    const dela = porChave.get(chave) ?? []
    const entradasCentavos = somar(dela, entra)
    const saidasCentavos = somar(dela, sai)
    const resultadoCentavos = entradasCentavos - saidasCentavos
    saldoCentavos += resultadoCentavos
    return {
      chave,
      ...PERIODO_DA_CHAVE[passo](chave),
      entradasCentavos,
      saidasCentavos,
      resultadoCentavos,
      saldoCentavos,
      adiadoCentavos: somar(dela, adiada),
      negativo: saldoCentavos < 0,
      abaixoDaReserva: furaAReserva(saldoCentavos, reservaCentavos),
      hoje: chave === CHAVE_DO_PERIODO[passo](hoje),
      movimentos: dela.length,
    }
  })
}

function fileiras({ linhas, passo, natureza }: Pedido, entrada: boolean, colunas: readonly { chave: string }[]) {
  const doSentido = linhas.filter(({ movimento }) => movimento.entrada === entrada)
  // Postponed lines stay out of this base, so shares are of counted money: 300 out of 1200 is 25%.
  // A base of zero gives 0 instead of a division by zero.
  const total = somar(doSentido, contada)
  // An empty or missing nature falls back to the label of the origin, and lines that end up with
  // the same label share a row.
  return [...agruparPor(doSentido, ({ movimento }) => natureza?.(movimento) || ROTULO_DA_ORIGEM[movimento.origem])]
    .map(([rotulo, dela]) => {
      const porChave = porPeriodo(dela, passo)
      const totalCentavos = somar(dela, contada)
      return {
        chave: `${entrada ? 'e' : 's'}·${rotulo}`,
        rotulo,
        entrada,
        totalCentavos,
        celulas: colunas.map(({ chave }) => {
          // Cells are matched by key but kept in column order, so an index into `colunas` also
          // serves for `celulas`.
          const naCelula = porChave.get(chave) ?? []
          return { valorCentavos: somar(naCelula, contada), adiadoCentavos: somar(naCelula, adiada), linhas: naCelula }
        }),
        adiadoCentavos: somar(dela, adiada),
        participacaoPct: total ? (totalCentavos / total) * 100 : 0,
      }
    })
    .sort(
      (a, b) =>
        b.totalCentavos + b.adiadoCentavos - a.totalCentavos - a.adiadoCentavos || compararTexto(a.rotulo, b.rotulo),
    )
}

export function quadroDoCaixa(entrada: Pedido) {
  const pedido = { ...entrada, linhas: entrada.linhas.filter(({ movimento }) => ehDiaIso(movimento.data)) }
  const { passo, linhas, saldoInicialCentavos, esconderVazias } = pedido
  const todas = colunasDoQuadro(pedido)
  // A hidden column has no lines, so its result is zero: hiding it changes no balance and leaves
  // no line without a column. Today's column stays even when empty.
  const colunas = todas.filter(({ movimentos, hoje }) => !esconderVazias || movimentos || hoje)
  // With no columns Math.min gives Infinity and piorColuna ends as -1. On a tie, the earliest
  // column is the worst one.
  const menorSaldo = Math.min(...colunas.map(({ saldoCentavos }) => saldoCentavos))
  return {
    passo,
    colunas,
    saldoInicialCentavos,
    colunasEscondidas: todas.length - colunas.length,
    entradas: fileiras(pedido, true, colunas),
    saidas: fileiras(pedido, false, colunas),
    saldoFinalCentavos: todas.at(-1)?.saldoCentavos ?? saldoInicialCentavos,
    totalEntradasCentavos: somar(linhas, entra),
    totalSaidasCentavos: somar(linhas, sai),
    totalAdiadoCentavos: somar(linhas, adiada),
    indiceDeHoje: colunas.findIndex(({ hoje }) => hoje),
    piorColuna: colunas.findIndex(({ saldoCentavos }) => saldoCentavos === menorSaldo),
  }
}

export type QuadroDoCaixa = ReturnType<typeof quadroDoCaixa>
