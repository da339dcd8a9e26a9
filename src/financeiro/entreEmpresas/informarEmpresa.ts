/*
 * Writes one company onto a mix of loose invoices and expenses, expenses in batches first and
 * invoices afterwards, and returns the refusal texts, empty when nothing was refused.
 */
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { gravarEmLevas } from '../pagar/chamadas'

export interface LancamentoSolto {
  tipo: 'fatura' | 'despesa'
  id: string
}

const MOTIVO = 'Empresa informada num lançamento que estava sem ela.'

/** Pelos gravadores do servidor, que guardam o mês fechado. Uma recusa não segura as outras: responde com todas. */
export async function informarEmpresa(lancamentos: readonly LancamentoSolto[], empresaId: string): Promise<string[]> {
  const idsDe = (qual: LancamentoSolto['tipo']) => lancamentos.flatMap(({ tipo, id }) => (tipo === qual ? id : []))
  const campos = { empresaId }
  const recusas = (await gravarEmLevas(idsDe('despesa').map(id => ({ op: 'mudar', id, campos })))).map(
    ({ erro }) => erro,
  )
  // Invoices go one after another; a rejected one becomes a text in the same list, after the
  // expense refusals.
  for (const faturaId of idsDe('fatura'))
    await acaoDaFatura({ acao: 'editar', faturaId, campos, motivo: MOTIVO }).catch(erro =>
      recusas.push(mensagemDeErroDaFatura(erro, 'a correção')),
    )
  return recusas
}
