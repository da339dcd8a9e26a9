import { podeMexerNaCompetencia } from '../competenciaFechada'
import { type Despesa, type OperacaoEmDespesa, ORIGEM_DA_PONTE, valorEstaPreso } from '../despesa'

const FIXOS_DEPOIS_DE_PAGA = ['valorCentavos', 'empresaId', 'status'] as const
const PRESA = 'Já saiu dinheiro, ou a conta está num arquivo do banco.'

/** Por que a operação não vale sobre a conta como ela está guardada; nulo quando vale. */
export function recusaDaDespesa(
  operacao: OperacaoEmDespesa,
  atual: Despesa | undefined,
  fechadoAte: string | null | undefined,
): string | null {
  const mesFechado = (despesa: Partial<Despesa>) =>
    podeMexerNaCompetencia({
      competencia: despesa.dataCompetencia || despesa.dataVencimento,
      fechadoAte,
      acao: 'editar',
    }).motivo
  if (operacao.op !== 'apagar' && (operacao.campos.valorCentavos ?? 1) <= 0) return 'O valor tem de ser maior que zero.'
  if (operacao.op === 'criar') {
    const { valorCentavos, dataCompetencia } = operacao.campos
    if (atual) return 'Este lançamento acabou de ser gravado por outra pessoa.'
    return valorCentavos && dataCompetencia ? mesFechado(operacao.campos) : 'Informe o valor e a competência.'
  }
  if (!atual) return 'Este lançamento não existe mais.'
  if (operacao.op === 'apagar') {
    if (atual.origem !== ORIGEM_DA_PONTE) return 'Só se apaga uma linha lançada pela folha; as outras se cancelam.'
    return valorEstaPreso(atual) ? PRESA : mesFechado(atual)
  }
  const nova = { ...atual, ...operacao.campos }
  if (nova.origem !== atual.origem) return 'A origem de um lançamento não se muda.'
  if (valorEstaPreso(atual) && FIXOS_DEPOIS_DE_PAGA.some(campo => nova[campo] !== atual[campo])) return PRESA
  return mesFechado(atual) ?? mesFechado(nova)
}
