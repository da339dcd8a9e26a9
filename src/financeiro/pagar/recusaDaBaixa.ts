import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { competenciaDaDespesa, type Despesa, estaEmRemessa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { presoComOutros } from '@/faturamento/receber/linhaDeVarios'
import { validarDiaDoPagamento } from '@/faturamento/receber/registrarRecebimento'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { type PoliticaDeAprovacao, saoDaMesmaFaixa } from '../aprovar/alcadas'
import type { SituacaoDaAprovacao } from '../aprovar/aprovacaoPagamento'
import { type BaixaDaDespesa, registrarPagamento } from '../registrarPagamento'
import { principalDoPagamento, saldoAPagar } from '../saldoDaDespesa'

export const aindaSePaga = (despesa: Despesa): boolean => despesa.status === 'Pendente' && !ehProvisaoDaFolha(despesa)

export const textoDaEspera = ({ motivo, recusada }: SituacaoDaAprovacao): string =>
  recusada ? motivo : `${motivo} Está na fila "Aguardando aprovação".`

/** Juros e multa maiores do que a própria dívida são um zero a mais, ou uma parte que já se pagou: quem os pagou mesmo, escreve-os. */
function erroDoValorPago(despesa: Despesa, pagamento: BaixaDaDespesa): string | false {
  const saldo = saldoAPagar(despesa)
  const aMais = principalDoPagamento(pagamento) - saldo
  return (
    aMais > saldo && `São ${formatarCentavos(aMais)} a mais do que se deve. Confira, ou diga quanto é de juros e multa.`
  )
}

/** Quem aprovou a conta não aprovou o que outra alçada decide. Os juros de um atraso não chegam a dobrá-la. */
export function recusaDosEncargos(
  despesa: Despesa,
  pagoCentavos: number,
  politica: PoliticaDeAprovacao,
): string | false {
  const { valorCentavos, empresaId, centroCustoId } = despesa
  return (
    pagoCentavos > 2 * valorCentavos &&
    !saoDaMesmaFaixa([valorCentavos, pagoCentavos], politica, { tipo: 'pagamento', empresaId, centroCustoId }) &&
    `Com os juros e a multa são ${formatarCentavos(pagoCentavos)}, de outra alçada: corrija o valor da conta e peça a aprovação.`
  )
}

/** O banco já levou o que se devia, e só falta dizer que o resto não se cobra. */
const soDizQueNaoSeCobra = (despesa: Despesa, { valorCentavos, descontoCentavos = 0 }: BaixaDaDespesa): boolean =>
  valorCentavos === 0 && descontoCentavos > 0 && jaSaiuDinheiro(despesa)

export function errosDoPagamento(
  despesa: Despesa,
  pagamento: BaixaDaDespesa,
  hoje: Dia,
  politica: PoliticaDeAprovacao,
) {
  const { valorCentavos, encargosCentavos = 0, descontoCentavos = 0, em } = pagamento
  const semValor = !soDizQueNaoSeCobra(despesa, pagamento) && 'Informe o valor pago.'
  return {
    valorCentavos: valorCentavos <= 0 ? semValor : erroDoValorPago(despesa, pagamento),
    encargosCentavos:
      encargosCentavos > valorCentavos
        ? 'Juros e multa passam do valor pago.'
        : valorCentavos > 0 &&
          recusaDosEncargos(despesa, registrarPagamento(despesa, pagamento).patch.valorPagoCentavos!, politica),
    descontoCentavos:
      descontoCentavos > 0 &&
      principalDoPagamento(pagamento) + descontoCentavos > saldoAPagar(despesa) &&
      'Com este desconto, o valor pago passa do que é devido.',
    em: validarDiaDoPagamento(em, hoje),
  }
}

/**
 * A conta paga em parte, num arquivo do banco, ou de um mês que o financeiro já fechou, não se pôde cancelar sozinha. Enquanto o banco a
 * tem, o dinheiro ainda pode sair, e então diz-se.
 */
export function recusaDoTermoSemEfeito(despesa: Despesa): string | null {
  if (!despesa.termoSemEfeito || estaEmRemessa(despesa)) return null
  const cancelar = despesa.remessasHistorico?.length
    ? 'cancele esta conta'
    : `reabra ${mesBr(competenciaDaDespesa(despesa)?.slice(0, 7))} e cancele esta conta`
  const oQueFazer = jaSaiuDinheiro(despesa) ? 'o que falta desta conta já não se deve' : cancelar
  return `O termo de ${diaBr(despesa.termoSemEfeito)} deixou de valer: ${oQueFazer}.`
}

export function recusaDaConta(despesa: Despesa, pagamento?: BaixaDaDespesa): string | null {
  if (despesa.status === 'Pago') return 'Esta conta já foi paga.'
  if (despesa.status === 'Cancelada') return 'Esta conta foi cancelada.'
  if (ehProvisaoDaFolha(despesa)) return 'Provisão não se paga.'
  return pagamento && soDizQueNaoSeCobra(despesa, pagamento) ? null : recusaDoTermoSemEfeito(despesa)
}

const MINIMO_DO_MOTIVO = 5

export function recusaDoEstorno(
  despesa: Despesa,
  motivo: string,
  fechadoAte: string | null | undefined,
): string | null {
  if (motivo.trim().length < MINIMO_DO_MOTIVO) return 'Escreva o motivo do estorno (fica na trilha).'
  if (despesa.status === 'Cancelada') return 'Esta conta foi cancelada.'
  if (!jaSaiuDinheiro(despesa)) return 'Esta conta não tem pagamento a desfazer.'
  return presoComOutros(despesa, fechadoAte)
}
