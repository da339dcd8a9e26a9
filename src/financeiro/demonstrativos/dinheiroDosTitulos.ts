import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import { notasDeCreditoAtivas } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { comoLista, normalizarCompetencia, paraCentavos } from '@/faturamento/fatura/leitura'
import type { Fatura } from '@/faturamento/tipos'
import type { Despesa } from '../despesa'

export interface Baixa {
  dia: Dia
  centavos: number
  contaBancariaId?: string
}

export function diaDaData(data: unknown): Dia {
  const dia = typeof data === 'string' ? data.slice(0, 10) : ''
  return ehDiaIso(dia) ? dia : ''
}

type Movimento = { em?: unknown; valorCentavos?: unknown; contaBancariaId?: string | null }

function baixas(titulo: Fatura | Despesa, lista: readonly Movimento[], semLista: unknown): Baixa[] {
  const movimentos: readonly Movimento[] = lista.length
    ? lista
    : [{ em: titulo.dataPagamento, valorCentavos: titulo.valorPagoCentavos ?? semLista }]
  return movimentos
    .map(({ em, valorCentavos, contaBancariaId }) => ({
      dia: diaDaData(em),
      centavos: inteiroPositivo(valorCentavos),
      contaBancariaId: contaBancariaId || titulo.contaBancariaId || undefined,
    }))
    .filter(({ dia }) => dia)
}

/** A antiga, marcada como paga sem dizer quanto, vale pelo líquido. */
export const entradasDaFatura = (fatura: Fatura): Baixa[] =>
  baixas(fatura, comoLista(fatura.recebimentos), fatura.retencoes?.liquidoCentavos ?? fatura.valorCentavos)

/**
 * Valem os encargos das baixas: a conta a pagar só os guarda nelas, e na fatura `jurosCentavos` já traz a multa dentro.
 * Os dois campos só se somam no título antigo, cujas baixas não dizem nada.
 */
export function jurosEMulta(titulo: Fatura | Despesa): { juros: number; multa: number; total: number } {
  const lista = comoLista<{ encargosCentavos?: number }>(
    (titulo as Fatura).recebimentos ?? (titulo as Despesa).pagamentos,
  )
  const nasBaixas = lista.reduce((soma, { encargosCentavos }) => soma + inteiroPositivo(encargosCentavos), 0)
  const total = nasBaixas || paraCentavos(titulo.jurosCentavos) + paraCentavos(titulo.multaCentavos)
  const multa = Math.min(total, paraCentavos(titulo.multaCentavos))
  return { juros: total - multa, multa, total }
}

export const saidasDaDespesa = (despesa: Despesa): Baixa[] =>
  baixas(
    despesa,
    comoLista(despesa.pagamentos),
    paraCentavos(despesa.valorCentavos) + jurosEMulta(despesa).total - paraCentavos(despesa.descontoCentavos),
  )

/** Juros e multa pesam no resultado do mês da quitação. */
export function encargosDoTitulo(titulo: Fatura | Despesa): { dia: Dia; mes: Mes; centavos: number } | null {
  const centavos = jurosEMulta(titulo).total
  const dia = centavos > 0 && diaDaData(titulo.dataPagamento)
  return dia ? { dia, mes: dia.slice(0, 7), centavos } : null
}

export const creditosDaFatura = (fatura: Fatura): { mes: Mes; centavos: number }[] =>
  notasDeCreditoAtivas(fatura)
    .map(({ competencia, valorCentavos }) => ({
      mes: normalizarCompetencia(competencia) || competenciaDaFatura(fatura),
      centavos: inteiroPositivo(valorCentavos),
    }))
    .filter(({ centavos }) => centavos > 0)
