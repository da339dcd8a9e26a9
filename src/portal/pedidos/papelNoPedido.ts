import { estaAberto } from './andamento'
import type { AnexoDoPedido, PedidoDoPortal } from './tipos'

const DA_FICHA = 'Minha ficha: '

/** As perguntas que o pedido de um papel já traz respondidas, conforme a lista em que a pessoa tocou nele. */
export const PEDIDO_DO_PAPEL = {
  queFalta: (papel: string) => ({ assunto: 'documento', sobre: `Entregar: ${papel}` }),
  validade: (papel: string) => ({ assunto: 'documento', sobre: `${papel}: mandar a nova` }),
  ficha: (papel: string) => ({ assunto: 'outro', sobre: `${DA_FICHA}${papel}` }),
}

/** O que um pedido diz de si a quem procura nele um papel. */
export interface PedidoComPapel extends Pick<PedidoDoPortal, 'id' | 'estado'> {
  dados: { readonly sobre?: string }
  anexos: readonly Pick<AnexoDoPedido, 'lado'>[]
}

/** O pedido em que este papel já está com a empresa. Quem só perguntou por ele ainda tem de o mandar. */
export function pedidoComOPapel(papel: string, pedidos: readonly PedidoComPapel[]): PedidoComPapel | undefined {
  // Do início, o pedido sai só com o nome do papel.
  const nomes = [papel, ...Object.values(PEDIDO_DO_PAPEL).map(perguntas => perguntas(papel).sobre)]
  return pedidos.find(
    ({ estado, dados, anexos }) =>
      estaAberto(estado) && nomes.includes(dados.sobre ?? '') && anexos.some(({ lado }) => lado === 'pessoa'),
  )
}

/** Com o papel dito pelo nome, o arquivo conta o resto: escrever é só se a pessoa quiser. */
export const dispensaOTexto = ({ assunto, sobre = '' }: Readonly<Record<string, string>>, comArquivo: boolean) =>
  comArquivo && !!sobre.trim() && (assunto === 'documento' || sobre.startsWith(DA_FICHA))
