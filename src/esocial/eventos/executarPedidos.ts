import { mensagemDoErroDoEsocial } from '@/cadastro/esocial/pedirAoEsocial'

export type AoProgresso = (feitos: number, total: number) => void

/** Um de cada vez, e a falha de um não segura os outros. `falharam` traz os mesmos objetos, na ordem de `falhas`. */
export async function executarPedidos<Pedido>(
  pedidos: readonly Pedido[],
  funcao: (pedido: Pedido) => Promise<unknown>,
  aoProgresso?: AoProgresso,
): Promise<{ falhas: string[]; falharam: Pedido[] }> {
  const falhas: string[] = []
  const falharam: Pedido[] = []
  for (const [lugar, pedido] of pedidos.entries()) {
    try {
      await funcao(pedido)
    } catch (erro) {
      falhas.push(mensagemDoErroDoEsocial(erro))
      falharam.push(pedido)
    }
    aoProgresso?.(lugar + 1, pedidos.length)
  }
  return { falhas, falharam }
}
