import { competenciaFechada, podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { recusaPelaCompensacao } from '../creditos/creditosDeRetencao'
import { notasDeCreditoAtivas } from '../fatura/dinheiroDaFatura'
import { comoLista, paraCentavos } from '../fatura/leitura'
import { notaQueVale } from '../fatura/notaQueVale'
import { fechamentoQueVale, podeMexerNoFaturamento, type Travas } from '../fechamento/travaFaturamento'
import { notaEmAndamento } from '../notas/situacaoDaNota'
import { presoComOutros } from '../receber/linhaDeVarios'
import type { Fatura, NotaFiscalServico } from '../tipos'

function recusaDaExclusao(fatura: Fatura): string | null {
  if (paraCentavos(fatura.valorPagoCentavos) > 0 || comoLista(fatura.recebimentos).length)
    return 'Esta fatura já tem recebimento — cancele em vez de excluir, para o histórico não sumir.'
  return fatura.conciliacao ? 'Esta fatura está casada com uma linha do extrato — desfaça a conciliação antes.' : null
}

/** O abatimento conta no mês dele, que pode ser antes do da fatura: sem ela, o mês já fechado mudaria. */
function recusaPelosCreditos(fatura: Fatura, { cfgDp, cfgFat }: Travas): string | null {
  const { ate } = fechamentoQueVale(cfgDp, cfgFat)
  const fechada = faturaEmitidaOuPaga(fatura)
    ? notasDeCreditoAtivas(fatura).find(({ competencia }) => competenciaFechada(competencia, ate))
    : null
  return fechada
    ? `Esta fatura tem um abatimento em ${mesBr(fechada.competencia)}, que já fechou e mudaria — em vez de a cancelar, abata o que falta com outra nota de crédito.`
    : null
}

export function recusaPelasNotas(notas: readonly NotaFiscalServico[]): string | null {
  if (notas.some(notaQueVale)) return 'Esta fatura tem NFS-e autorizada — cancele a nota antes.'
  return notas.some(nota => nota.ambiente === 'producao' && notaEmAndamento(nota))
    ? 'A NFS-e desta fatura ainda espera a resposta da prefeitura, e pode ficar valendo — aguarde.'
    : null
}

/** Conferida antes de abrir a janela, e de novo na hora de gravar: entre o pedido e a aprovação, o mês pode fechar. */
export function recusaDoCancelamento(
  fatura: Fatura,
  exclusao: boolean,
  { notas, ...travas }: Travas & { notas: readonly NotaFiscalServico[] },
): string | null {
  if (exclusao ? fatura.exclusao : faturaCancelada(fatura))
    return `Esta fatura já está ${exclusao ? 'excluída' : 'cancelada'}.`
  if (fatura.agrupamento)
    return `Esta fatura está na cobrança agrupada ${fatura.agrupamento.numero} — desfaça a cobrança (Faturamento → Cobranças agrupadas) antes de cancelar ou excluir.`
  const competencia = fatura.competencia || fatura.dataVencimento
  return (
    recusaPelaCompensacao(fatura) ??
    (exclusao ? recusaDaExclusao(fatura) : presoComOutros(fatura, travas.cfgDp?.fechadoAte)) ??
    podeMexerNaCompetencia({ competencia, fechadoAte: travas.cfgDp?.fechadoAte, acao: 'cancelar' }).motivo ??
    podeMexerNoFaturamento({ ...travas, acao: exclusao ? 'excluir' : 'cancelar', fatura }).motivo ??
    recusaPelosCreditos(fatura, travas) ??
    recusaPelasNotas(notas)
  )
}
