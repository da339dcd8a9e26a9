/*
 * Reads, creates and writes portal orders and reads their configuration, for the functions and
 * routines on the server. The readers ask only for an object with `ler`, so they work with the
 * database or inside a transaction; the writers need the transaction. A new order gets its number,
 * deadline and first step here, and is written in the same transaction that took the number.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { lerPosto } from '../../meu/servidor/lerPosto'
import { somarDiasUteis } from '../andamento'
import { normalizarConfigDosPedidos } from '../configuracao'
import { TIPOS_SEMPRE_LIGADOS } from '../especies'
import { lerPedidosDoPortal } from '../fila'
import {
  type AnexoDoPedido,
  COLECAO_PORTAL_PEDIDOS,
  CONFIG_PORTAL_PEDIDOS,
  type ConfigDosPedidosDoPortal,
  type PassoDoPedido,
  type PedidoDoPortal,
  type TipoDePedidoDoPortal,
} from '../tipos'

const caminhoDoPedido = (ambiente: string, id: string) => `orgs/${ambiente}/${COLECAO_PORTAL_PEDIDOS}/${id}` as const

export async function lerPedido(
  banco: { ler: <T>(caminho: string) => Promise<(T & { id: string }) | null> },
  ambiente: string,
  id: string,
): Promise<PedidoDoPortal> {
  // A missing record goes in as an empty object, and no order coming out means not-found.
  const [pedido] = lerPedidosDoPortal([(await banco.ler(caminhoDoPedido(ambiente, id))) ?? {}])
  if (!pedido) throw new ErroDaNuvem('not-found', 'Este pedido não existe mais.')
  return pedido
}

export const lerConfigDosPedidos = async (
  banco: { ler: (caminho: string) => Promise<unknown> },
  ambiente: string,
): Promise<ConfigDosPedidosDoPortal> =>
  normalizarConfigDosPedidos(await banco.ler(`orgs/${ambiente}/config/${CONFIG_PORTAL_PEDIDOS}`))

/**
 * The id lives in the path and is left out of the stored body.
 */
export function gravarPedido(t: Transacao, ambiente: string, { id, ...pedido }: PedidoDoPortal): void {
  t.gravar(caminhoDoPedido(ambiente, id), pedido)
}

interface PedidoNovo {
  ambiente: string
  ficha: Funcionario
  tipo: TipoDePedidoDoPortal
  dados: Readonly<Record<string, string>>
  anexos: readonly AnexoDoPedido[]
  quem: Pick<PassoDoPedido, 'lado' | 'porUid' | 'porNome'>
  config: ConfigDosPedidosDoPortal
}

/** Fora do `t` o pedido não existe: o número dele só se gasta se ele se gravar. */
export async function criarPedido(t: Transacao, novo: PedidoNovo, mudancas: Partial<PedidoDoPortal> = {}) {
  const { ambiente, ficha, tipo, dados, anexos, quem, config } = novo
  const raiz = `orgs/${ambiente}`
  const dia = hoje()
  const em = agoraEmISO()
  // The counter's path includes the day, so each day has its own numbering.
  const [numero, posto] = await Promise.all([
    t.proximoNumero(`${raiz}/portal_pedidos_numeracao/${dia}`),
    lerPosto(t, ambiente, ficha),
  ])
  // On 2026-03-11, number 37 is "11" in base 36, which gives "260311-11". It is also the order's
  // id.
  const protocolo = `${dia.slice(2).replaceAll('-', '')}-${numero.toString(36).toUpperCase()}`
  const pedido: PedidoDoPortal = {
    id: protocolo,
    funcionarioId: ficha.id,
    funcionarioNome: ficha.nome,
    ...(ficha.cargo && { funcao: ficha.cargo }),
    ...(posto && { postoNome: posto.nome }),
    tipo,
    estado: 'enviado',
    aberto: true,
    urgente: tipo === 'perda_do_celular',
    dados,
    protocolo,
    prazoEm: somarDiasUteis(dia, config.tipos[tipo].prazoDias),
    criadoEm: em,
    reaberturas: 0,
    linha: [{ ...quem, evento: 'criou', em }],
    anexos,
    ...mudancas,
  }
  gravarPedido(t, ambiente, pedido)
  return pedido
}

/**
 * A type in the always-on set ignores the configuration's switch.
 */
export const tipoEstaLigado = (config: ConfigDosPedidosDoPortal, tipo: TipoDePedidoDoPortal): boolean =>
  TIPOS_SEMPRE_LIGADOS.has(tipo) || config.tipos[tipo].ligado
