/*
 * Issues and cancels credit notes on an invoice without saving anything: both operations answer
 * with a refusal text or with a patch for the caller to apply. Issuing checks the note against the
 * balance passed in, appends it and marks the invoice paid when nothing is left. Cancelling keeps
 * the note in the list with a mark, and reopens a paid invoice if the money received does not
 * cover what is owed without it.
 */
import { ehMes } from '@/data/calendario/dias'
import { faturaCancelada, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { porCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { AtoComMotivo, Fatura, NotaDeCredito } from '../tipos'
import { comoLista, paraCentavos } from './leitura'
import { reabrirFatura } from './situacaoDaFatura'

export type DadosDaNotaDeCredito = Pick<NotaDeCredito, 'valorCentavos' | 'motivo' | 'descricao' | 'competencia'>

export const MOTIVOS_DA_NOTA_DE_CREDITO: Readonly<Record<string, string>> = {
  glosa: 'Glosa do cliente',
  desconto: 'Desconto concedido',
  erro: 'Erro no faturamento',
  multa: 'Multa contratual',
  outro: 'Outro motivo',
}

/**
 * hasOwn keeps a reason such as 'toString' from finding an inherited member; a reason outside the
 * table is shown as written.
 */
export const rotuloDoMotivoDaNota = (motivo: string): string =>
  Object.hasOwn(MOTIVOS_DA_NOTA_DE_CREDITO, motivo) ? MOTIVOS_DA_NOTA_DE_CREDITO[motivo]! : motivo

interface Decisao {
  /**
   * Null means accepted; a refusal comes with an empty patch.
   */
  recusa: string | null
  patch: Partial<Fatura>
}

interface NotaAConferir {
  nota: Omit<DadosDaNotaDeCredito, 'motivo'>
  /**
   * Balance before this note, in cents; the note may use it up but not exceed it.
   */
  saldoAntesCentavos: number
  faturaCancelada: boolean
}

/**
 * Here faturaCancelada is the boolean from the request and hides the imported function of that
 * name.
 */
export function errosDaNotaDeCredito({ nota, saldoAntesCentavos, faturaCancelada }: NotaAConferir) {
  const valor = paraCentavos(nota.valorCentavos)
  return porCampo([
    { campo: 'valorCentavos', texto: faturaCancelada && 'Esta fatura está cancelada — não há valor a abater.' },
    { campo: 'valorCentavos', texto: valor <= 0 && 'Informe o valor do abatimento.' },
    {
      campo: 'descricao',
      texto: !nota.descricao?.trim() && 'Escreva o motivo em uma linha — é o que se lê daqui a três meses.',
    },
    { campo: 'competencia', texto: !ehMes(nota.competencia) && 'Informe a competência (mês) do abatimento.' },
    {
      campo: 'valorCentavos',
      texto: saldoAntesCentavos <= 0 && 'Esta fatura não tem saldo em aberto — não há o que abater.',
    },
    {
      campo: 'valorCentavos',
      texto:
        valor > saldoAntesCentavos &&
        'O abatimento é maior do que o cliente ainda deve. Uma nota de crédito reduz a dívida; ela não pode deixá-la negativa.',
    },
  ])
}

const validarNotaDeCredito = (pedido: NotaAConferir): string | null => primeiroErro(errosDaNotaDeCredito(pedido))

/** A lista inteira das notas de uma fatura, com os meses por que se acham. */
export const comAsNotas = (notasCredito: NotaDeCredito[]): Pick<Fatura, 'notasCredito' | 'mesesComCredito'> => ({
  notasCredito,
  mesesComCredito: [...new Set(notasCredito.map(({ competencia }) => competencia).filter(ehMes))],
})

export function lancarNotaDeCredito(pedido: {
  fatura: Fatura
  nota: NotaDeCredito
  saldoAntesCentavos: number
}): Decisao & { quitou: boolean; saldoDepois: number } {
  const { fatura, nota, saldoAntesCentavos } = pedido
  const recusa = validarNotaDeCredito({ nota, saldoAntesCentavos, faturaCancelada: faturaCancelada(fatura) })
  if (recusa) return { recusa, patch: {}, quitou: false, saldoDepois: saldoAntesCentavos }
  const saldoDepois = saldoAntesCentavos - paraCentavos(nota.valorCentavos)
  // An exact match is enough, because a value above the balance was already refused: 1000_00
  // against 1000_00 settles the invoice, 1000_01 never gets here.
  const quitou = saldoDepois === 0
  // The patch carries the whole list, since the field is replaced as a unit and the new note alone
  // would drop the earlier ones.
  const patch: Partial<Fatura> = comAsNotas([...comoLista(fatura.notasCredito), nota])
  if (quitou) patch.status = 'Paga'
  // Sem a marca, cancelar a nota faria dela uma emitida sem número.
  if (quitou && faturaPrevista(fatura)) patch.quitadaComoPrevista = true
  return { recusa: null, patch, quitou, saldoDepois }
}

export const recusaDoMotivoDoCancelamento = (motivo: string): string | null =>
  motivo.trim() ? null : 'Diga por que está cancelando — a trilha é o que sobra.'

export function cancelarNotaDeCredito(
  pedido: AtoComMotivo & {
    fatura: Fatura
    notaId: string
    /**
     * What the client would owe with this note gone, before receipts are taken off.
     */
    devidoSemANotaCentavos: number
    principalRecebidoCentavos: number
  },
): Decisao {
  const { fatura, em } = pedido
  const notas = comoLista(fatura.notasCredito)
  // The object found here is compared by identity below, so just this note is marked even if an id
  // repeats.
  const alvo = notas.find(nota => nota.id === pedido.notaId)
  const motivo = pedido.motivo.trim()
  // Restaurada, ela volta com a situação que tinha: sem o abatimento, passaria por paga.
  if (faturaCancelada(fatura))
    return { recusa: 'Esta fatura está cancelada — os abatimentos dela já não contam, e ficam como estão.', patch: {} }
  if (!alvo) return { recusa: 'Nota de crédito não encontrada nesta fatura.', patch: {} }
  if (alvo.cancelada) return { recusa: 'Esta nota já está cancelada.', patch: {} }
  if (!motivo) return { recusa: recusaDoMotivoDoCancelamento(motivo), patch: {} }
  const cancelada = { em, por: pedido.por || 'financeiro', motivo }
  // With 1000.00 owed and 800.00 received the invoice reopens; with 1000.00 received it stays
  // paid. When this is false, the spread below adds nothing to the patch.
  const voltaADever = faturaPaga(fatura) && pedido.devidoSemANotaCentavos > pedido.principalRecebidoCentavos
  return {
    recusa: null,
    patch: {
      notasCredito: notas.map(nota => (nota === alvo ? { ...nota, cancelada } : nota)),
      ...(voltaADever && reabrirFatura(fatura)),
    },
  }
}
