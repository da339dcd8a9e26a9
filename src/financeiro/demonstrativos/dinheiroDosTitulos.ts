import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { faturaPaga } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import { inteiroPositivo } from '@/data/texto/numeros'
import { liquidoDaFatura, notasDeCreditoAtivas, principalRecebido } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { comoLista, normalizarCompetencia, paraCentavos } from '@/faturamento/fatura/leitura'
import type { Fatura } from '@/faturamento/tipos'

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

/** A conta que vale para a baixa que não diz a sua. Se outra diz, desta não se sabe: o dinheiro pode ter saído de qualquer lado. */
export const contaSoDoTitulo = (
  { contaBancariaId }: Pick<Despesa | Fatura, 'contaBancariaId'>,
  baixas: readonly { contaBancariaId?: string | null }[],
): string | undefined => (baixas.some(baixa => baixa.contaBancariaId) ? undefined : contaBancariaId || undefined)

function baixas(titulo: Fatura | Despesa, lista: readonly Movimento[], semLista: unknown): Baixa[] {
  const movimentos: readonly Movimento[] = lista.length
    ? lista
    : [{ em: titulo.dataPagamento, valorCentavos: titulo.valorPagoCentavos ?? semLista }]
  const doTitulo = contaSoDoTitulo(titulo, movimentos)
  return movimentos
    .map(({ em, valorCentavos, contaBancariaId }) => ({
      dia: diaDaData(em),
      centavos: inteiroPositivo(valorCentavos),
      contaBancariaId: contaBancariaId || doTitulo,
    }))
    .filter(({ dia, centavos }) => dia && centavos)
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

export const creditosDaFatura = (fatura: Fatura): { mes: Mes; centavos: number }[] =>
  notasDeCreditoAtivas(fatura)
    .map(({ competencia, valorCentavos }) => ({
      mes: normalizarCompetencia(competencia) || competenciaDaFatura(fatura),
      centavos: inteiroPositivo(valorCentavos),
    }))
    .filter(({ centavos }) => centavos > 0)

/** A nota de crédito que quita a fatura não lhe deixa o dia do pagamento: vale o mês da nota. */
function diaNoResultado(titulo: Fatura | Despesa): Dia {
  const dia = diaDaData(titulo.dataPagamento)
  if (dia || !('notasCredito' in titulo && faturaPaga(titulo))) return dia
  const meses = creditosDaFatura(titulo).map(({ mes }) => mes)
  const ultimo = meses.sort().at(-1)
  return ultimo ? `${ultimo}-01` : ''
}

/** O que se pagou a mais ou a menos que o título pesa no resultado do mês da quitação. */
function naQuitacao(titulo: Fatura | Despesa, centavos: number) {
  const dia = centavos > 0 && diaNoResultado(titulo)
  return dia ? { dia, mes: dia.slice(0, 7), centavos } : null
}

export const encargosDoTitulo = (titulo: Fatura | Despesa) => naQuitacao(titulo, jurosEMulta(titulo).total)

/** Só o que o cliente deixou de pagar: quem paga inteira a fatura com desconto não o usou. */
export function descontoConcedido(fatura: Fatura) {
  const semDesconto = liquidoDaFatura({ ...fatura, descontoCentavos: 0 })
  const faltou = Math.max(0, semDesconto - principalRecebido(fatura))
  return naQuitacao(fatura, Math.min(inteiroPositivo(fatura.descontoCentavos), faltou))
}

export const descontoObtido = (despesa: Despesa) => naQuitacao(despesa, inteiroPositivo(despesa.descontoCentavos))
