import { type DadosCrus, ehMapa, ehMarcaCrua } from '@nuvem/comum/valores'
import type { Ator } from './ator'

/** O que o servidor põe no lugar do que a página pediu. */
const ASSINATURAS = {
  nome: quem => quem.nome,
  uid: quem => quem.uid,
  nomeEUid: quem => `${quem.nome} · ${quem.uid}`,
  email: quem => quem.perfil?.email || quem.email || '',
  hora: () => new Date().toISOString(),
  /** `{ uid, nome }`, com o que mais o registro disser do ato: a hora, o motivo. */
  autor: (quem, pedido) => ({ ...(ehMapa(pedido) && pedido), uid: quem.uid, nome: quem.nome }),
} satisfies Record<string, (quem: Ator, pedido: unknown) => unknown>

/** O campo que se limpa não tem autor. */
function valorPedido(pedido: unknown): unknown {
  if (!ehMarcaCrua(pedido)) return pedido || null
  return 'v' in pedido ? pedido.v || null : null
}

/**
 * O `assina` de uma coleção que diz, nestes campos, quem fez o quê: quem grava um deles grava o próprio nome, diga a página o
 * que disser. Só se assina o que a gravação traz: quem muda outro campo não passa por quem fez o registro.
 */
export const assinaOsCampos =
  (campos: Readonly<Record<string, keyof typeof ASSINATURAS>>) =>
  (quem: Ator, pedidos: DadosCrus): DadosCrus => {
    const trazidos = new Set(Object.keys(pedidos).map(campo => campo.split('.')[0]!))
    return Object.fromEntries(
      Object.entries(campos).flatMap(([campo, assinatura]) => {
        const valor = Object.hasOwn(pedidos, campo) ? valorPedido(pedidos[campo]) : {}
        return trazidos.has(campo) && valor !== null ? [[campo, ASSINATURAS[assinatura](quem, valor)]] : []
      }),
    )
  }
