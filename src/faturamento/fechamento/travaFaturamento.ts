/*
 * Answers whether an invoice may be touched, given that both finance and billing can close months.
 * fechamentoQueVale reduces the two locks to the later one, and podeMexerNoFaturamento tests the
 * action's month against it and words the refusal. It decides from the documents it is given and
 * reads nothing itself.
 */
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { normalizarCompetencia } from '../fatura/leitura'
import type { Fatura } from '../tipos'
import { type ControleDoFaturamento, lerFechamentoDoFaturamento } from './controle'

/** Os dois documentos que fecham meses: o do financeiro e o do faturamento. */
export interface Travas {
  cfgDp: { fechadoAte?: string | null } | null
  cfgFat: ControleDoFaturamento | null
}

const ACOES_SEMPRE_LIBERADAS: readonly string[] = ['receber', 'cobrar', 'anexar', 'contestar', 'compensar']

const VERBOS = new Map(
  Object.entries({ criar: 'criar', emitir: 'emitir', editar: 'alterar', cancelar: 'cancelar', excluir: 'excluir' }),
)

export function fechamentoQueVale(cfgDp: Travas['cfgDp'], cfgFat: Travas['cfgFat']) {
  const financeiro = normalizarCompetencia(cfgDp?.fechadoAte)
  const faturamento = lerFechamentoDoFaturamento(cfgFat).fechadoAte
  // The lock that reaches further wins: billing at 2026-08 and finance at 2026-09 give 2026-09,
  // from finance. When both stop at the same month the side reported is billing, and with neither
  // set quem is null.
  const ate = competenciaFechada(faturamento, financeiro) || !faturamento ? financeiro : faturamento
  const lado = ate === faturamento ? ('faturamento' as const) : ('financeiro' as const)
  return { ate, financeiro, faturamento, quem: ate ? lado : null }
}

export function podeMexerNoFaturamento(
  pedido: Travas & { acao: string; competencia?: string; competenciaDaNota?: string; fatura?: Fatura },
): { ok: boolean; motivo: string | null } {
  const { acao, fatura } = pedido
  const { ate, faturamento } = fechamentoQueVale(pedido.cfgDp, pedido.cfgFat)
  const ehNota = acao === 'nota-de-credito'
  // A credit note is judged by its own month and not by the invoice's, which is how a September
  // invoice can be credited in November after September closed. For other actions the month given
  // in the request comes before the one read from the invoice.
  const mes = normalizarCompetencia(
    ehNota ? pedido.competenciaDaNota : pedido.competencia || (fatura && competenciaDaFatura(fatura)),
  )
  if (ACOES_SEMPRE_LIBERADAS.includes(acao) || !competenciaFechada(mes, ate)) return { ok: true, motivo: null }

  // The refusal must name the lock that holds this month, since each is reopened in a different
  // place. With billing at 2026-08 and finance at 2026-09, a 2026-09 invoice is held by finance,
  // and the month suggested for the note is 2026-10, past both locks.
  const noFaturamento = competenciaFechada(mes, faturamento)
  const fechada = `A competência ${mesBr(mes)} ${noFaturamento ? 'do FATURAMENTO' : 'do FINANCEIRO'} está FECHADA`
  const aberto = mesBr(proximaCompetencia(ate))
  const comoReabrir = noFaturamento
    ? 'só o Admin, com motivo, em Faturamento → Fechamento do mês.'
    : 'no Painel Financeiro (a reabertura fica registrada).'
  return {
    ok: false,
    motivo: ehNota
      ? `${fechada} — lance a nota de crédito em ${aberto} ou depois (o crédito cai no mês em que é concedido).`
      : `${fechada} — não dá para ${VERBOS.get(acao) ?? 'mexer'} fatura dela. Para corrigir valor, faça uma NOTA DE CRÉDITO em ${aberto} ou depois. Reabrir o mês: ${comoReabrir}`,
  }
}

/** Percorre o que recebe: quem pergunta por muitos contratos agrupa as faturas antes. */
export function faturasVivasDoContratoNoMes(
  faturas: readonly Fatura[],
  contratoId: string,
  competencia: string,
): Fatura[] {
  const mes = normalizarCompetencia(competencia)
  // Without this exit, a blank month would match invoices that have no month either.
  if (!mes || !contratoId) return []
  return faturas.filter(
    uma =>
      uma.contratoId === contratoId &&
      normalizarCompetencia(uma.competencia) === mes &&
      !faturaCancelada(uma) &&
      !uma.adicional,
  )
}
