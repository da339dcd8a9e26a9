/*
 * Builds the questions asked before a measurement is closed, one for a measurement worth nothing
 * and one for long-open absences. Each function returns null when there is nothing to ask, and
 * otherwise the full dialog content, with amounts taken from the coverage already calculated.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import type { FaltaEmAberto } from '@/ponto/frequencia/faltas'
import type { Cobertura } from './coberturaDosPostos'

const FALTAS_NA_LISTA = 8

/** Fechada, ela toma o lugar do mês do contrato e não se fatura: ele ficaria por cobrar sem ninguém o ter decidido. */
export function confirmacaoSemValor({ liquidoCentavos, ...cobertura }: Cobertura): PedidoDeConfirmacao | null {
  // A posto of 300000 cents with no shift covered is discounted by 300000, leaves 0 and so
  // triggers the question.
  if (liquidoCentavos > 0) return null
  return {
    titulo: 'Fechar sem nada a faturar?',
    tom: 'perigo',
    mensagem: 'A medição dá R$ 0,00: fechada assim, este mês do contrato não se fatura.',
    detalhes: [{ rotulo: 'Desconto por posto descoberto', valor: formatarCentavos(cobertura.descontoPostoCentavos) }],
    confirmar: 'Fechar sem valor',
    cancelar: 'Voltar e conferir',
  }
}

/** O que se pergunta antes de fechar; nulo quando nenhuma falta do período passa de duas semanas. */
export function confirmacaoDasFaltas(
  doPeriodo: readonly FaltaEmAberto[],
  cobertura: Cobertura,
): PedidoDeConfirmacao | null {
  // The two weeks named in the message are not measured here; urgencia decides alone, so the text
  // must stay in step with the rule that sets it.
  const faltas = doPeriodo.filter(({ urgencia }) => urgencia === 'critica')
  if (!faltas.length) return null
  const linhas = faltas
    .slice(0, FALTAS_NA_LISTA)
    .map(falta => `• ${falta.funcionarioNome} — ${diaBr(falta.data)} (${falta.diasEmAberto} dias em aberto)`)
  // With 11 absences, 8 are listed, then a blank line and "…e mais 3."; exactly 8 add nothing. The
  // title and details still count all of them.
  if (faltas.length > FALTAS_NA_LISTA) linhas.push('', `…e mais ${faltas.length - FALTAS_NA_LISTA}.`)
  return {
    titulo: `Há ${pluralizar(faltas.length, 'falta', 'faltas')} sem justificativa`,
    tom: 'atencao',
    mensagem: ['Faltas sem justificativa há mais de duas semanas neste período:', ...linhas].join('\n'),
    detalhes: [
      { rotulo: 'Faltas em aberto', valor: faltas.length },
      { rotulo: 'Desconto por posto descoberto', valor: formatarCentavos(cobertura.descontoPostoCentavos) },
      { rotulo: 'Valor que vai na nota', valor: formatarCentavos(cobertura.liquidoCentavos) },
    ],
    aviso:
      'Se alguma delas tinha atestado e ninguém lançou, o desconto vai para a nota do cliente e a empresa devolve dinheiro que era dela.',
    confirmar: 'Fechar a medição assim mesmo',
    cancelar: 'Voltar e conferir',
  }
}
