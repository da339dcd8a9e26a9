import { caminhoDaColecao } from '../../comum/caminhos'
import { ErroDaNuvem } from '../../comum/erros'
import { decodificar } from '../../comum/valores'
import type { Banco, Transacao } from '../banco'
import { resumoDe } from '../segredos'

const ATENDIDOS = 'pedidos_atendidos'
const LEMBRADOS_POR_MS = 60 * 86_400_000
export const INDICES_DOS_PEDIDOS = { [ATENDIDOS]: [['em']] }

interface PedidoAtendido {
  conteudo: string
  /** Em JSON: volta exatamente como a página a recebeu. */
  resposta: string
  em: number
}

/**
 * Uma transação que, repetida com a mesma chave, não age de novo e dá a mesma resposta. `conteudo` é o que tem de ser
 * igual na repetição; sem dizer, a entrada inteira da função. Sem chave, é uma transação como as outras.
 */
export type UmaVez = <R>(
  chave: string | null | undefined,
  corpo: (t: Transacao) => Promise<R>,
  conteudo?: unknown,
) => Promise<R>

const resumo = (...partes: unknown[]): string => resumoDe(JSON.stringify(partes))

export const umaVezNoPedido =
  (banco: Banco, pedido: { ambiente: string; uid: string; funcao: string; entrada: unknown }): UmaVez =>
  (chave, corpo, oQueSePede = pedido.entrada) => {
    if (!chave) return banco.transacao(corpo)
    const caminho = `${caminhoDaColecao(pedido.ambiente, ATENDIDOS)}/p${resumo(pedido.funcao, chave)}`
    const conteudo = resumo(pedido.uid, oQueSePede)
    const respostaDe = <R>(atendido: PedidoAtendido): R => {
      // Dar a resposta antiga a um pedido diferente seria dizer que se fez o que não foi feito.
      if (atendido.conteudo !== conteudo)
        throw new ErroDaNuvem(
          'already-exists',
          'Este pedido já foi atendido, com outros dados. Confira o que foi gravado.',
        )
      return decodificar<R>(JSON.parse(atendido.resposta))
    }
    type Resposta = Awaited<ReturnType<typeof corpo>>
    return banco
      .transacao(async t => {
        const atendido = await t.ler<PedidoAtendido>(caminho)
        if (atendido) return respostaDe<Resposta>(atendido)
        const resposta = await corpo(t)
        // No commit do próprio trabalho: não há queda que deixe um sem o outro.
        t.gravar(caminho, {
          conteudo,
          resposta: JSON.stringify(resposta ?? null),
          em: Date.now(),
        } satisfies PedidoAtendido)
        return resposta
      })
      .catch(async erro => {
        // O corpo pode ter esbarrado no que o pedido gêmeo acabou de gravar.
        const atendido = await banco.ler<PedidoAtendido>(caminho)
        if (!atendido) throw erro
        return respostaDe<Resposta>(atendido)
      })
  }

export async function esquecerPedidosAntigos(banco: Banco, ambiente: string, agora: number): Promise<void> {
  const colecao = caminhoDaColecao(ambiente, ATENDIDOS)
  for (;;) {
    const antigos = await banco.buscar(colecao, {
      filtros: [['em', '<', agora - LEMBRADOS_POR_MS]],
      ordem: [['em', 'asc']],
      limite: 500,
    })
    if (!antigos.length) return
    const lote = banco.lote()
    for (const { id } of antigos) lote.apagar(`${colecao}/${id}`)
    await banco.escrever(lote)
  }
}
