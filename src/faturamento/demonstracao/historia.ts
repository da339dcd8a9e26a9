/*
 * Gives sample invoices their past: issue, receipt and credit note, each returned as a new
 * invoice. Receipts and credits go through the same functions that register real ones, and their
 * patches are spread over the invoice. Issue comes first, since a credit takes its date from
 * dataEmissao.
 */
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { contaDeExemplo } from '@/financeiro/contas/demonstracao'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { type DadosDaNotaDeCredito, lancarNotaDeCredito } from '../fatura/notaDeCredito'
import { diasDeAtraso, multaEJuros } from '../fatura/vencimento'
import { registrarRecebimento } from '../receber/registrarRecebimento'
import { saldoSePagoEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

export const QUEM_FATURA = { uid: 'demonstracao', nome: 'Renata Campos' }

export const mesesAtras = (hoje: Dia, meses: number): Mes => mesAnterior(hoje.slice(0, 7), meses)

/**
 * Noon in UTC is nine in the morning at UTC-3.
 */
export const naManhaDe = (dia: Dia): string => horaPassada(`${dia}T12:00:00.000Z`)

export const emitidaEm = (fatura: Fatura, dia: Dia): Fatura => ({
  ...fatura,
  status: 'Emitida',
  dataEmissao: dia,
  numeradaEm: naManhaDe(dia),
})

/**
 * A delay of 5 days is passed on as 0 and carries no charges; a delay of 6 counts as the full 6.
 */
const DIAS_SEM_COBRAR_ENCARGOS = 5

/** Sem `principal`, paga tudo. */
export function recebidaEm(fatura: Fatura, em: Dia, principal = saldoSePagoEm(fatura, em)): Fatura {
  const atraso = diasDeAtraso(fatura, em)
  const { multaCentavos, totalCentavos } = multaEJuros(principal, atraso > DIAS_SEM_COBRAR_ENCARGOS ? atraso : 0)
  // The amount received includes fine and interest, and encargosCentavos carries the part above
  // the principal, so charges are not taken for payment of the invoice itself.
  const { patch } = registrarRecebimento(fatura, {
    em,
    valorCentavos: totalCentavos,
    encargosCentavos: totalCentavos - principal,
    forma: 'Pix',
    contaBancariaId: contaDeExemplo(fatura.empresaId!),
    por: QUEM_FATURA.nome,
  })
  return { ...fatura, ...patch, ...(multaCentavos > 0 && { multaCentavos }) }
}

/** No dia em que a fatura saiu, antes da nota fiscal: dado depois dela, pediria uma substituta. */
export function comCredito(fatura: Fatura, dados: Omit<DadosDaNotaDeCredito, 'competencia'>): Fatura {
  const em = fatura.dataEmissao!
  const nota = { ...dados, id: 'credito-1', seq: 1, em, competencia: em.slice(0, 7), por: QUEM_FATURA.nome }
  return { ...fatura, ...lancarNotaDeCredito({ fatura, nota, saldoAntesCentavos: saldoDaFatura(fatura) }).patch }
}
