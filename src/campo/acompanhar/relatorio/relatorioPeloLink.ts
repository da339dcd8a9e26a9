/*
 * Builds the three client calls behind a report opened by link: open with a session, ask for a
 * code by e-mail, and trade that code for a session. Each one gets the server function from the
 * token, sends a request told apart by `acao`, and hands the promise to `comFrase` with its own
 * failure sentence.
 */
import { comFrase } from '../../checklists/modelos/tratativa'
import type { RespostaDoPortao } from '../servidor/portaoDoRelatorio'

type Pedido =
  | { acao: 'abrir'; token: string; sessao: string }
  | { acao: 'pedirCodigo'; token: string; email: string }
  | { acao: 'confirmar'; token: string; email: string; codigo: string }

/** As três chamadas de que `RelatorioComCodigo` precisa, pela função do servidor que abre um relatório. */
export const relatorioPeloLink = <R>(
  publico: (token: string) => (pedido: Pedido) => Promise<RespostaDoPortao<R>>,
  oQueSeAbre = 'o relatório',
) => ({
  abrir: (token: string, sessao: string) =>
    comFrase(
      publico(token)({ acao: 'abrir', token, sessao }),
      `Não consegui abrir ${oQueSeAbre} agora — tente de novo em instantes.`,
    ),
  pedirCodigo: async (token: string, email: string): Promise<string> => {
    const pedido = publico(token)({ acao: 'pedirCodigo', token, email })
    return (await comFrase(pedido, 'Não consegui pedir o código — tente de novo.')).mensagem ?? ''
  },
  // The session returned here is what `abrir` takes; a reply without one gives an empty string.
  confirmar: async (token: string, email: string, codigo: string): Promise<string> => {
    const pedido = publico(token)({ acao: 'confirmar', token, email, codigo })
    return (await comFrase(pedido, 'Não consegui confirmar o código — tente de novo.')).sessao ?? ''
  },
})
