/*
 * Adds opening balance, unexplained difference and closing balance to a cash statement.
 * contasDoSaldo first decides which accounts count, and an empty choice ends the work with null.
 * Each column then gets a balance for the eve of its first day and one for its last day; whatever
 * the variation line does not account for becomes the unexplained amount. When no chosen account
 * has an informed balance, only a notice is returned.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContaFinanceira } from '../../contas/tipos'
import {
  contasDoCaixa,
  type DadosDosSaldos,
  emUsoNoDia,
  movidoForaDoCaixa,
  saldosDasContas,
} from '../saldos/saldosDasContas'
import { ehColunaDoPeriodo } from './colunas'
import { celula } from './linhas'
import { alcanceDoDemonstrativo } from './periodos'
import type { ColunaDoDemonstrativo, LinhaDoDemonstrativo, RecorteDoDemonstrativo } from './tipos'

type Recorte = RecorteDoDemonstrativo & { empresaId?: string }

export const LINHA_DO_NAO_EXPLICADO = 'saldo-nao-explicado'

/** O saldo é das contas, e do que já aconteceu: não é de um posto nem de um cliente, nem explica uma previsão. */
export function contasDoSaldo(contas: readonly ContaFinanceira[], recorte: Recorte) {
  const { eixo, escopo, modo, conta, empresaId } = recorte
  if (eixo !== 'tempo' || escopo !== 'todos' || modo !== 'realizado') return []
  if (conta) return contas.filter(({ id }) => id === conta)
  // The range opens one day early because the opening balance is read on the eve, and an account
  // in use only on that day still matters to it.
  const { de, ate } = alcanceDoDemonstrativo(recorte)
  return contasDoCaixa(contas, empresaId, { de: somarDias(de, -1), ate })
}

/**
 * Sign 0 keeps these lines neutral in achatarLinhas, and their cells carry an amount without
 * entries to open.
 */
const linha = (id: string, codigo: string, nome: string, valores: number[]): LinhaDoDemonstrativo => ({
  id,
  codigo,
  nome,
  nivel: 0,
  tipo: 'saldo',
  sinal: 0,
  filhos: [],
  celulas: valores.map(valor => celula(valor)),
})

export function linhasDeSaldo(
  dados: DadosDosSaldos,
  recorte: Recorte,
  colunas: readonly ColunaDoDemonstrativo[],
  variacao: LinhaDoDemonstrativo,
): { linhas: LinhaDoDemonstrativo[]; avisos: string[] } | null {
  const contas = contasDoSaldo(dados.contas, recorte)
  if (!contas.length || !colunas.length) return null
  const pontos = dados.pontos.filter(({ contaId }) => contas.some(({ id }) => id === contaId))
  // These accounts are named in a notice, so that the reader knows the balances do not cover them.
  const semPonto = contas.filter(({ id }) => !pontos.some(({ contaId }) => contaId === id))
  if (!pontos.length)
    return {
      linhas: [],
      avisos: [
        'Saldo inicial e final: nenhuma conta tem saldo informado — informe o saldo em Contas & Saldos ou importe o extrato na conciliação.',
      ],
    }

  const saldoDe = saldosDasContas(dados)
  // O que ficou numa conta que se desativou não passa aos dias seguintes.
  const doDia = (dia: Dia) => (recorte.conta ? contas : contas.filter(conta => emUsoNoDia(conta, dia)))
  // An account whose balance is unknown on that day adds zero instead of spoiling the whole sum.
  const saldoEm = (dia: Dia) => somaDe(doDia(dia), ({ id }) => saldoDe(id, dia) ?? 0)
  const periodos = colunas.filter(ehColunaDoPeriodo)
  // A column without its own days falls back to the first and last period columns, so at least one
  // period column is needed. A column starting on 2024-03-01 opens with the balance of 2024-02-29.
  const iniciais = colunas.map(({ deDia = periodos[0]!.deDia! }) => saldoEm(somarDias(deDia, -1)))
  const finais = colunas.map(({ ateDia = periodos.at(-1)!.ateDia! }) => saldoEm(ateDia))
  // Cells and columns share the same index. Opening at 1000 and closing at 1500 with a variation
  // of 400 leaves 100 unexplained; a negative result means money left without an entry.
  const naoExplicados = variacao.celulas.map(({ valorCentavos }, i) => finais[i]! - iniciais[i]! - valorCentavos)

  const periodo = { de: periodos[0]!.deDia!, ate: periodos.at(-1)!.ateDia! }
  // With a single account chosen there is no outside account to report on. The range covers the
  // period columns alone, so the comparison column does not enter this notice.
  const foraDoCaixa = recorte.conta ? [] : movidoForaDoCaixa(dados, periodo, recorte.empresaId)
  const origem = `a partir de ${pontos.length} saldo(s) informado(s) em ${contas.length - semPonto.length} conta(s).`
  const deFora = `${semPonto.length} conta(s) sem saldo informado ficam fora do saldo inicial e final: ${semPonto.map(({ id, apelido }) => apelido || id).join(', ')}.`
  return {
    linhas: [
      linha('saldo-inicial', '8', 'Saldo inicial', iniciais),
      linha(LINHA_DO_NAO_EXPLICADO, '9', '(±) Não explicado pelos lançamentos', naoExplicados),
      linha('saldo-final', '10', '= Saldo final', finais),
    ],
    avisos: [
      ...(semPonto.length ? [deFora] : []),
      naoExplicados.some(Boolean)
        ? `Saldo reconstruído ${origem} A linha "não explicado" é o dinheiro que andou sem lançamento com a conta — ou lançamento que falta no sistema.`
        : `Saldo conferido: inicial + variação dá o final em todas as colunas, ${origem}`,
      ...foraDoCaixa.map(
        ({ apelido, centavos }) =>
          `Do não explicado, ${formatarCentavos(Math.abs(centavos))} ${centavos > 0 ? 'entraram em' : 'saíram de'} ${apelido}, que está fora do fluxo de caixa.`,
      ),
    ],
  }
}
