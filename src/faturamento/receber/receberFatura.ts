/*
 * Turns what a user enters for one receipt into either a refusal text or a patch for the caller to
 * apply; nothing is saved here. receberFatura asks errosDaBaixa first and stops at a refusal, then
 * lays the new discount and the client's reported withholdings over the invoice and passes that
 * adjusted copy to one of two recorders. The checks and the recording share the same small helpers
 * for charges, discount and client report, so both judge the same figures. The balance, approval
 * and late-charge functions can also be called alone, before anything is confirmed.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type ContaDaBaixa, veredictoDaBaixa } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import { precisaDeAprovacao } from '../aprovar/alcadaDoFaturamento'
import type { AlcadaDoFaturamento } from '../aprovar/tipos'
import { recebimentosDaFatura, resumoDoDinheiroDaFatura, saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { diasDeMora, lerVencimento, multaEJuros } from '../fatura/vencimento'
import type { Fatura, RetencoesDaFatura } from '../tipos'
import { fechaPelaNota, receberPelaNota, registrarRecebimento, validarDiaDoRecebimento } from './registrarRecebimento'
import { retencoesInformadasNaFatura, totalRetido, type ValoresRetidos } from './retencoesInformadas'

export const FORMAS_DE_RECEBIMENTO = ['Pix', 'Boleto', 'Transferência', 'Dinheiro', 'Cartão', 'Cheque'] as const

export interface BaixaDaFatura {
  /** Tudo o que entrou, com juros e multa. */
  valorCentavos: number
  jurosCentavos: number
  multaCentavos: number
  /** O desconto inteiro da fatura; ausente, fica o que ela já tem. */
  descontoCentavos?: number
  em: Dia
  forma?: string
  contaBancariaId?: string
  /**
   * Left out when the client reported nothing: no report is then built, and the withholdings
   * already on the invoice stand.
   */
  retido?: ValoresRetidos
}

type Alcada = Partial<AlcadaDoFaturamento> | undefined

/** O que já está gravado já foi aprovado: a alçada só julga um aumento. */
export const descontoPedeAprovacao = (fatura: Fatura, descontoCentavos: number, alcada: Alcada): boolean =>
  descontoCentavos > inteiroPositivo(fatura.descontoCentavos) &&
  precisaDeAprovacao('desconto', { valorCentavos: descontoCentavos }, alcada).precisa

/** O que o cliente ainda deve com esse desconto e, se informou, com o que diz ter retido. */
export function saldoComOsAjustes(fatura: Fatura, descontoCentavos: number, retido?: ValoresRetidos): number {
  // The invoice balance already counts some withholding, so just the difference is taken off. With
  // 5000 counted and a balance of 95000, a report of 8000 leaves 92000, while a report of 4000
  // raises it to 96000.
  const retidoAMais = retido ? totalRetido(retido) - resumoDoDinheiroDaFatura(fatura).retidoCentavos : 0
  return Math.max(0, saldoDaFatura({ ...fatura, descontoCentavos }) - retidoAMais)
}

export const O_RESTO_SEGUE =
  'O resto continua a ser cobrado. Se ficou para outro dia, escreva-o em "Pausa e promessa", na fatura.'

/** Quem pagou uma parte com os encargos deste atraso já pagou a multa, e os juros até esse dia. */
export function encargosDoAtraso(fatura: Fatura, devidoCentavos: number, em: Dia, daCidade?: Calendario) {
  const vencimento = lerVencimento(fatura).dia ?? ''
  // Charges received up to the due date say nothing about this delay, so they are filtered out.
  // ISO days sort as text in date order, which makes the last element the most recent one.
  const cobradosEm = recebimentosDaFatura(fatura)
    .flatMap(um => (inteiroPositivo(um.encargosCentavos) ? diaNoFuso(um.em) : []))
    .filter(dia => dia > vencimento)
    .sort()
    .at(-1)
  // Due on the 10th, charges paid on the 20th, new receipt on the 25th: 5 days of interest and no
  // second fine. A day before the last charged one counts as 0 days instead of going negative.
  const dias = cobradosEm ? Math.max(0, diasEntre(cobradosEm, em) ?? 0) : diasDeMora(fatura, em, daCidade)
  const { multaCentavos, jurosCentavos } = multaEJuros(devidoCentavos, dias, cobradosEm ? 0 : undefined)
  return { cobradosEm, dias, multaCentavos, jurosCentavos }
}

type ContextoDaBaixa = ContaDaBaixa & { hoje: Dia; alcada: Alcada; doContrato?: RetencoesDaFatura | null }

const encargosDa = (baixa: BaixaDaFatura) => baixa.jurosCentavos + baixa.multaCentavos
/**
 * An explicit 0 removes the recorded discount; leaving the field out keeps it. Using || here would
 * lose that difference.
 */
const descontoDa = (fatura: Fatura, baixa: BaixaDaFatura) =>
  baixa.descontoCentavos ?? inteiroPositivo(fatura.descontoCentavos)

/**
 * The report is tested against the invoice as it will be after this receipt: new discount applied,
 * and the principal entering now, without charges. A receipt of 10300 with 300 of charges passes
 * 10000.
 */
const relatoDoCliente = (fatura: Fatura, baixa: BaixaDaFatura, { doContrato, por, agoraIso }: ContextoDaBaixa) =>
  baixa.retido &&
  retencoesInformadasNaFatura({
    fatura: { ...fatura, descontoCentavos: descontoDa(fatura, baixa) },
    valores: baixa.retido,
    doContrato,
    recebendoAgoraPrincipal: baixa.valorCentavos - encargosDa(baixa),
    por,
    em: agoraIso,
    origem: 'baixa',
  })

/**
 * One entry per form field, holding a text when the field is refused and a falsy value otherwise.
 */
export const errosDaBaixa = (fatura: Fatura, baixa: BaixaDaFatura, contexto: ContextoDaBaixa) => ({
  fatura:
    !faturaEmAberto(fatura) &&
    'Esta fatura não está mais em aberto (outra pessoa recebeu, estornou ou cancelou) — recarregue a lista.',
  valorCentavos: baixa.valorCentavos <= 0 && 'Informe o valor recebido.',
  jurosCentavos:
    encargosDa(baixa) > baixa.valorCentavos && 'Juros e multa fazem parte do valor recebido — não podem passar dele.',
  descontoCentavos:
    descontoPedeAprovacao(fatura, descontoDa(fatura, baixa), contexto.alcada) &&
    'Este desconto passa da alçada do faturamento — peça a aprovação (abaixo) ou dê a baixa sem ele.',
  em: validarDiaDoRecebimento(baixa.em, contexto.hoje),
  retido: relatoDoCliente(fatura, baixa, contexto)?.erro,
  conta: veredictoDaBaixa({ ...contexto, titulo: fatura, tipo: 'receber' }).recusa,
})

export function receberFatura(
  fatura: Fatura,
  baixa: BaixaDaFatura,
  contexto: ContextoDaBaixa,
): { recusa: string } | { recusa: null; patch: Partial<Fatura>; saldoDepois: number; texto: string } {
  const recusa = primeiroErro(errosDaBaixa(fatura, baixa, contexto))
  if (recusa) return { recusa }
  const { em, valorCentavos } = baixa
  const encargosCentavos = encargosDa(baixa)
  const descontoCentavos = descontoDa(fatura, baixa)
  // Same inputs as in errosDaBaixa, so a report that reaches this point has already passed its
  // checks.
  const relato = relatoDoCliente(fatura, baixa, contexto)
  const { carimbo } = veredictoDaBaixa({ ...contexto, titulo: fatura, tipo: 'receber' })
  const deCentavos = inteiroPositivo(fatura.descontoCentavos)

  // These adjustments are used twice: in the copy that the recorder uses to work out the balance,
  // and again in the final patch, because the recorder's own patch does not carry them.
  const ajustes = { descontoCentavos, ...(relato?.gravar && { retencoesInformadas: relato.gravar }) }
  const ajustada = { ...fatura, ...ajustes }
  const recebimento = {
    em,
    valorCentavos,
    encargosCentavos,
    por: contexto.por,
    forma: baixa.forma || null,
    contaBancariaId: baixa.contaBancariaId || null,
    ...(carimbo && { entreEmpresas: carimbo }),
    ...(descontoCentavos !== deCentavos && { desconto: { deCentavos, paraCentavos: descontoCentavos } }),
  }
  // The first recorder is for money that matches the balance under the note's own withholding. A
  // client report in the adjusted copy rules that path out.
  const registrar = fechaPelaNota(ajustada, recebimento) ? receberPelaNota : registrarRecebimento
  const { patch, quitou, saldoDepois } = registrar(ajustada, recebimento)
  // A stored fine counts as already received only when receipts exist. With receipts, a stored 200
  // plus a new 0 stays 200; without them, the stored figure is replaced by this receipt's fine.
  const multaAnterior = recebimentosDaFatura(fatura).length ? inteiroPositivo(fatura.multaCentavos) : 0
  const feito = quitou
    ? 'Fatura quitada.'
    : `Recebimento parcial registrado — ainda faltam ${formatarCentavos(saldoDepois)}.`
  return {
    recusa: null,
    patch: { ...patch, ...ajustes, multaCentavos: baixa.multaCentavos + multaAnterior },
    saldoDepois,
    texto: relato?.gravar
      ? `${feito} Retenções do cliente registradas: ${formatarCentavos(relato.gravar.totalRetidoCentavos)} (viram crédito e vão à EFD-Reinf).`
      : feito,
  }
}
