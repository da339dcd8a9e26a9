/*
 * Erases a trashed expense or invoice for good, leaving a record of it in financeiro_apagados.
 * Permission and refusals are settled before the first write, then the record, the deletion and
 * the trail entry are all issued on the transaction the caller passes in.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { ColecaoDeLancamentos } from '@/data/lancamentos/trilhas'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { recusaDoMotivo } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { exigirAcao } from '@/faturamento/servidor/faturaNaMesa'
import type { Fatura } from '@/faturamento/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { registroDeApagamento } from '../exclusaoDoLancamento'
import { recusaDoApagamento } from '../recusas'

interface Apagamento {
  colecao: ColecaoDeLancamentos
  doc: Despesa | Fatura
  contraparte: string
  motivo: string
}

/** A cópia e o apagamento vão no mesmo commit: nunca fica um sem o outro. */
export function apagarDeVez({ t, ator }: { t: Transacao; ator: Ator }, apagamento: Apagamento): void {
  const { colecao, doc, motivo } = apagamento
  exigirAcao(ator, 'excluir')
  // The state of the document is judged before the motive, so a document outside the trash is
  // refused for that even when the motive is also unacceptable.
  recusarSe(recusaDoApagamento(doc) ?? recusaDoMotivo(motivo))
  t.criar(`orgs/${ator.orgId}/financeiro_apagados/${novoId()}`, {
    ...registroDeApagamento({ ...apagamento, apagadoPor: ator.nome, quemUid: ator.uid, apagadoEm: agoraEmISO() }),
    empresaId: doc.empresaId ?? '',
  })
  t.apagar(`orgs/${ator.orgId}/${colecao}/${doc.id}`)
  // The trail keeps the whole document as antes.
  anotarNaTrilha(t, ator, { acao: 'exclusao', colecao, docId: doc.id, antes: doc, depois: null })
}
