import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, estaEmRemessa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { diaDaUltimaBaixa } from '@/faturamento/receber/diaDaUltimaBaixa'
import { pagamentosDaDespesa, principalDoPagamento, valorDevidoDaDespesa } from '../saldoDaDespesa'

export const jaPagoDaConta = (despesa: Despesa): number => somaDe(pagamentosDaDespesa(despesa), principalDoPagamento)

/**
 * A folha lança os salários brutos, e o que se descontou por um dano ou uma multa fica na empresa: nunca sai do banco. Ela não
 * sabe que descontos são esses; quem paga diz até onde a conta desce.
 */
export const desceAoPago = (despesa: Despesa): boolean =>
  despesa.origem === ORIGEM_DA_PONTE &&
  despesa.status === 'Pendente' &&
  !estaEmRemessa(despesa) &&
  !despesa.rateio?.length &&
  jaPagoDaConta(despesa) > 0

/** Como se abre para editar: o valor que ainda muda é o que se deve. */
export const comOQueSeDeve = (despesa: Despesa): Despesa =>
  desceAoPago(despesa) ? { ...despesa, valorCentavos: valorDevidoDaDespesa(despesa) } : despesa

export function recusaDoQueDesce(despesa: Despesa, deveCentavos: number, fechadoAte?: string | null): string | null {
  const pago = jaPagoDaConta(despesa)
  if (deveCentavos < pago) return `Já saíram ${formatarCentavos(pago)} por esta conta: o valor não desce daí.`
  if (deveCentavos > despesa.valorCentavos)
    return `O valor vem da folha, ${formatarCentavos(despesa.valorCentavos)}: depois de pago em parte, só desce.`
  // O desconto pesa no mês em que a conta se quita, e não no da folha.
  const competencia = deveCentavos === pago ? diaDaUltimaBaixa(pagamentosDaDespesa(despesa)) : null
  return podeMexerNaCompetencia({ competencia, fechadoAte, acao: 'editar' }).motivo
}

/** O valor lançado fica: a folha, relançada, traria de volta a diferença como outra conta. */
export const camposDoQueDesce = (despesa: Despesa, deveCentavos: number): Partial<Despesa> => ({
  descontoCentavos: despesa.valorCentavos - deveCentavos,
  ...(deveCentavos === jaPagoDaConta(despesa) && {
    status: 'Pago',
    dataPagamento: diaDaUltimaBaixa(pagamentosDaDespesa(despesa)),
  }),
})
