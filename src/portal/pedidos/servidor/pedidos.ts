/*
 * Builds the orders section of the person's portal: the subjects the company has open and the
 * person's latest orders. Orders and configuration are read in parallel, then each order is cut
 * down to what a list needs.
 */
import type { ParteDoPortal } from '../../meu/servidor/quemPede'
import { type AssuntoDoPortal, assuntosAbertos } from '../assuntos'
import { normalizarConfigDosPedidos } from '../configuracao'
import { resumoDosDados } from '../dadosDoPedido'
import { nomeDoTipo } from '../especies'
import type { PedidoComPapel } from '../papelNoPedido'
import { CONFIG_PORTAL_PEDIDOS, type PedidoDoPortal } from '../tipos'
import { pedidosDaPessoa } from './pedidosDaPessoa'

export interface PedidoNaLista extends PedidoComPapel, Pick<PedidoDoPortal, 'tipo' | 'protocolo' | 'criadoEm'> {
  titulo: string
  resumo: string
}

export interface PedidosNoPortal {
  abertos: AssuntoDoPortal[]
  lista: PedidoNaLista[]
  /**
   * True when the search, which asks for 101, found more than the 100 listed.
   */
  haMais: boolean
}

/**
 * Of the data only `sobre` goes out, and of each file only its side: enough to tell whether a
 * paper was already delivered.
 */
export const parteDosPedidos: ParteDoPortal<PedidosNoPortal> = async quem => {
  const { contexto, ambiente } = quem
  const [{ pedidos, haMais }, config] = await Promise.all([
    pedidosDaPessoa(quem),
    contexto.banco.ler(`orgs/${ambiente}/config/${CONFIG_PORTAL_PEDIDOS}`),
  ])
  return {
    ok: true,
    dados: {
      abertos: assuntosAbertos(normalizarConfigDosPedidos(config)),
      lista: pedidos.map(({ id, tipo, estado, protocolo, criadoEm, dados, nomes, anexos }) => ({
        id,
        tipo,
        estado,
        protocolo,
        criadoEm,
        titulo: nomeDoTipo(tipo),
        resumo: resumoDosDados(tipo, dados, nomes),
        dados: { sobre: dados.sobre },
        anexos: anexos.map(({ lado }) => ({ lado })),
      })),
      haMais,
    },
  }
}
