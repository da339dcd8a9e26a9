/*
 * Restores or erases an entry from the bin, sending faturas and expenses each to their own server
 * call. Restoring goes through refusal, confirmation, call and notice, and reports its own errors.
 * Erasing leaves both the question and the errors to the window that calls it.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { despesaAcao } from '../pagar/chamadas'
import { comoRestaurar } from './exclusaoDoLancamento'
import { recusaDaRestauracao } from './recusas'
import type { LinhaDaLixeira } from './useLixeira'

/**
 * The two calls name the id differently, `faturaId` and `despesaId`. Restoring sends an empty
 * reason.
 */
const pedir = ({ colecao, doc }: LinhaDaLixeira, acao: 'restaurar' | 'apagar-de-vez', motivo = '') =>
  colecao === 'faturas'
    ? acaoDaFatura({ acao, faturaId: doc.id, motivo })
    : despesaAcao({ acao, despesaId: doc.id, motivo })

/**
 * An `aviso` takes the place of the usual message and raises the tone to "atencao". Details that
 * are empty or just a dash are dropped.
 */
function confirmarRestauracao(linha: LinhaDaLixeira, aviso?: string) {
  const ehFatura = linha.colecao === 'faturas'
  const restaurar = ehFatura ? 'Restaurar a fatura' : 'Restaurar o lançamento'
  return pedirConfirmacao({
    titulo: `${restaurar}?`,
    tom: aviso ? 'atencao' : 'info',
    mensagem: aviso ?? 'Ele volta para as contas como estava antes de ser excluído.',
    detalhes: [
      { rotulo: 'Lançamento', valor: linha.descricao },
      { rotulo: ehFatura ? 'Cliente' : 'Fornecedor', valor: linha.contraparte },
      { rotulo: 'Valor', valor: formatarCentavos(linha.valorCentavos) },
      { rotulo: 'Excluído em', valor: dataHoraBr(linha.quando) },
      { rotulo: 'Excluído por', valor: linha.por },
      { rotulo: 'Motivo da exclusão', valor: linha.motivo },
    ].filter(({ valor }) => valor && valor !== '—'),
    confirmar: restaurar,
  })
}

export async function restaurar(linha: LinhaDaLixeira, fechadoAte: string | undefined, notify: Notificar) {
  // The closed month is checked against the competência, or the due date when there is none.
  // Refusing here spares the user a confirmation that would lead nowhere.
  const recusa = recusaDaRestauracao(linha.doc, linha.competencia || linha.vencimento, fechadoAte)
  if (recusa) return notify(recusa, 'error')
  // Worked out before asking, so the same warning appears in the question and again in the success
  // notice.
  const { aviso } = comoRestaurar(linha.colecao, linha.doc)
  if (!(await confirmarRestauracao(linha, aviso))) return
  try {
    await pedir(linha, 'restaurar')
    notify(`"${linha.descricao}" restaurado — voltou para as contas.${aviso ? ` ${aviso}` : ''}`, 'success')
  } catch (erro) {
    const daConta = (erro as Error).message || 'Não consegui restaurar.'
    notify(linha.colecao === 'faturas' ? mensagemDeErroDaFatura(erro, 'a restauração') : daConta, 'error')
  }
}

export async function apagar(linha: LinhaDaLixeira, motivo: string): Promise<string> {
  await pedir(linha, 'apagar-de-vez', motivo)
  return `"${linha.descricao}" apagado de vez. O registro fica em "Apagados de vez".`
}
