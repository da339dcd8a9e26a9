/*
 * Brings a deleted invoice back or erases it for good. Restoring checks the locks of the month,
 * works out the state to return to and, for an invoice under a contract, makes sure that neither
 * its measurement nor its month has been billed again meanwhile. Only then is the invoice saved,
 * with the measurement tied to it again through the same desk.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { faturaCancelada } from '@/data/empresa/faturas'
import { montarRestauracao } from '@/financeiro/lixeira/exclusaoDoLancamento'
import { recusaDaRestauracao } from '@/financeiro/lixeira/recusas'
import { apagarDeVez } from '@/financeiro/lixeira/servidor/apagarDeVez'
import { comOClienteDoMes } from '../contratos/previstaComoOContrato'
import { type DadosDoContrato, lerOContrato, type MesaDaEmissao } from '../emitir/servidor/mesa'
import { recusarSegundaDoMes } from '../emitir/servidor/prepararEmissao'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { marcarFaturada } from '../medir/servidor/marcarFaturada'
import type { Fatura } from '../tipos'
import { type FaturaNaMesa, gravarFatura } from './faturaNaMesa'

/** A exclusão devolveu a medição à fila, e ela pode ter sido faturada de novo. */
function retomarMedicao(mesa: FaturaNaMesa, dados: DadosDoContrato): void {
  const { fatura } = mesa
  const medicao = dados.medicoes.find(({ id }) => id === fatura.medicaoId)
  // A measurement that is no longer in the list is refused here too, since its status comes out as
  // `undefined`.
  if (medicao?.status !== 'Fechada' || medicao.faturaGeradaId)
    throw recusa('A medição desta fatura já foi faturada de novo, ou não existe mais — restaurada, cobraria em dobro.')
  if (medicao.valores && medicao.valores.liquidoCentavos !== fatura.valorCentavos)
    throw recusa('A medição desta fatura foi corrigida depois, e já não vale o mesmo — gere outra fatura.')
  // The measurement has been dealt with above, so it is taken out of this check, which looks at
  // invoices that did not come from one.
  recusarSegundaDoMes(fatura, { ...dados, medicoes: [] }, outra => !outra.medicaoId)
  // The invoice is about to be the one generated by the measurement again, so it leaves the list
  // of cancelled ones; the others stay.
  const faturasCanceladas = (medicao.faturasCanceladas ?? []).filter(id => id !== fatura.id)
  marcarFaturada(mesa, medicao, fatura.id, { faturasCanceladas })
}

export async function restaurarFatura(mesa: FaturaNaMesa & MesaDaEmissao): Promise<string> {
  const { ator, fatura, travas } = mesa
  // The second check runs only when the first finds no reason to refuse. An invoice without a
  // competence is judged by its due date.
  recusarSe(
    recusaDaRestauracao(fatura, fatura.competencia || fatura.dataVencimento, travas.cfgDp?.fechadoAte) ??
      podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura }).motivo,
  )
  const volta = montarRestauracao<Fatura['status']>('faturas', fatura, { em: agoraEmISO(), por: ator.nome })
  // The client comes from the deletion record, not from the invoice's own field.
  let restaurada: Fatura = { ...fatura, ...volta, clienteId: fatura.exclusao?.clienteId ?? '' }
  // An invoice that was already cancelled when deleted returns as cancelled and takes no place in
  // the month, so the contract has nothing to check.
  if (fatura.contratoId && !faturaCancelada(volta)) {
    const dados = await lerOContrato(mesa, fatura.contratoId, restaurada)
    if (fatura.medicaoId) retomarMedicao(mesa, dados)
    else recusarSegundaDoMes(fatura, dados, () => true)
    restaurada = comOClienteDoMes(restaurada, dados.contrato)
  }
  // Of the changes made for the contract only the client is saved, and an empty one goes as
  // `undefined`, which removes the field instead of storing a blank.
  gravarFatura(mesa, { ...volta, clienteId: restaurada.clienteId || undefined })
  return 'Fatura restaurada.'
}

export async function apagarFaturaDeVez(mesa: FaturaNaMesa, motivo: string): Promise<string> {
  const { t, raiz, fatura } = mesa
  // The name is read before the invoice is erased; without a client on record, or if that client
  // is gone, the counterpart is left blank and the erasure goes on.
  const clienteId = fatura.exclusao?.clienteId
  const cliente = clienteId ? await t.ler<{ nome: string }>(`${raiz}/clientes/${clienteId}`) : null
  apagarDeVez(mesa, { colecao: 'faturas', doc: fatura, contraparte: cliente?.nome ?? '', motivo })
  return 'Fatura apagada de vez.'
}
