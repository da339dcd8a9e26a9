/*
 * Sends issue requests to the server function in consecutive batches and turns each outcome,
 * including a failed call, into one result per item. Batches run one after another, and the length
 * of the results gathered so far marks where the next begins. Callers can therefore match results
 * to requests by position.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { falhaDoItem, TAMANHO_DO_LOTE_DE_EMISSAO } from './resultadoDaEmissao'
import type { PedidoDeEmissao, ResultadoDaEmissao } from './tipos'

const emitirFaturas = noServidor<typeof import('./servidor/emitirFaturas.funcao')>('emitirFaturas')

const SEM_RESPOSTA = 'O servidor não respondeu sobre esta fatura — confira a lista antes de repetir.'

function mensagemDaEmissao(erro: unknown): string {
  // A timeout says nothing about what was done, so the text asks for a check first instead of
  // reporting plain failure.
  if (classeDoErro(erro) === 'deadline-exceeded')
    return 'O servidor demorou demais. Algumas faturas podem ter saído — recarregue a lista e confira antes de emitir de novo (repetir não duplica).'
  const propria = erro instanceof Error ? erro.message.trim() : ''
  // An error's own text is shown unless it starts like a technical code. `internal` is rejected
  // only as the whole message, so "Internal note missing" would pass, while "permission denied"
  // falls to the general phrase.
  if (propria && !/^(internal$|permission|missing|insufficient|deadline|unavailable)/i.test(propria)) return propria
  return mensagemDeErro(classeDoErro(erro) ? erro : null, 'emitir a fatura')
}

/** Um resultado por item, na mesma ordem; nunca lança. */
export async function emitirFaturasEmLotes(
  itens: readonly PedidoDeEmissao[],
  aoAvancar?: (feitos: number, total: number) => void,
): Promise<ResultadoDaEmissao[]> {
  const todos: ResultadoDaEmissao[] = []
  // Both branches add exactly one result per item of the batch, which is what moves the loop on.
  // With batches of 20, 45 items would start at 0, 20 and 40. An empty list never calls the
  // server.
  while (todos.length < itens.length) {
    const lote = itens.slice(todos.length, todos.length + TAMANHO_DO_LOTE_DE_EMISSAO)
    try {
      const { resultados } = await emitirFaturas({ itens: lote })
      // A missing or short answer is filled with a failure, so positions don't shift.
      todos.push(...lote.map((item, i) => resultados?.[i] ?? falhaDoItem(item, SEM_RESPOSTA)))
    } catch (erro) {
      // A failed call marks just its own batch, and the following batches are still sent.
      todos.push(...lote.map(item => falhaDoItem(item, mensagemDaEmissao(erro))))
    }
    aoAvancar?.(todos.length, itens.length)
  }
  return todos
}

export const emitirUmaFatura = async (item: PedidoDeEmissao): Promise<ResultadoDaEmissao> =>
  (await emitirFaturasEmLotes([item]))[0]!
