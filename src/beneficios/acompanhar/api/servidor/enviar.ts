/*
 * Sends an order to its provider in three steps: reservar checks the conditions and stores the
 * attempt in one transaction, chamar turns the connector's answer into an outcome, and a second
 * transaction stores that outcome and may mark the order as sent. The envio document, one per
 * order, is the state that concurrent and later attempts share. The credential is read inside the
 * first transaction and travels in memory to the connector, without being written to the envio.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { motivoEscrito } from '../../../pedidos/estados'
import {
  abrirPedido,
  anotarNoPedido,
  autoriaDe,
  gravarMovimento,
  type PedidoAberto,
} from '../../../pedidos/servidor/mover'
import { marcarEnviado } from '../../../pedidos/transicoes'
import {
  AJUSTES_DA_API,
  type AjusteDaApi,
  type AmbienteDaApi,
  ENVIOS,
  type EnvioDaApi,
  idDoAjusteDaApi,
  type ProvedorDeApi,
  podeEnviarPelaApi,
} from '../podeEnviarPelaApi'

/** Só devolve o que a operadora respondeu; sem resposta, lança. */
export type Conector = (
  envio: PedidoAberto & { credencial: string; ambiente: AmbienteDaApi },
) => Promise<{ codigo: string } | { recusa: string }>

interface Operadoras {
  provedorDe: (fornecedora: string) => ProvedorDeApi | undefined
  conector: Conector
}

interface Tentativa {
  pedidoId: string
  confirmouQueNaoSubiu?: boolean
  motivoConfirmacao?: string
}

type Quem = Pick<Contexto, 'banco' | 'ator' | 'cofre'>
type Desfecho = Pick<EnvioDaApi, 'estado' | 'motivo' | 'orderGroupCode'>

/**
 * Saving, erasing and reading must all build the name here; a different name would make a stored
 * credential look absent.
 */
export const nomeDaCredencial = (empresaId: string, fornecedora: string): string =>
  `beneficios-api-${idDoAjusteDaApi(empresaId, fornecedora)}`

export const caminhoDoEnvio = (ambiente: string, pedidoId: string) => `orgs/${ambiente}/${ENVIOS}/${pedidoId}` as const

/** A tentativa fica gravada antes de a operadora ser chamada: de duas ao mesmo tempo, só uma passa. */
async function reservar(t: Transacao, quem: Quem, tentativa: Tentativa, { provedorDe }: Operadoras) {
  const { ator, cofre } = quem
  const { pedidoId, confirmouQueNaoSubiu, motivoConfirmacao } = tentativa
  const aberto = await abrirPedido(quem, t, pedidoId)
  const { pedido } = aberto
  const { empresaId, operadora } = pedido
  const ajuste = await t.ler<AjusteDaApi>(
    `orgs/${ator.orgId}/${AJUSTES_DA_API}/${idDoAjusteDaApi(empresaId, operadora)}`,
  )
  const credencial = await cofre.ler(ator.orgId, nomeDaCredencial(empresaId, operadora), t)
  const envioAnterior = await t.ler<EnvioDaApi>(caminhoDoEnvio(ator.orgId, pedidoId))
  // temCredencial is replaced by what the cofre really returned, so a stale flag in the settings
  // cannot let a send through.
  const { motivo } = podeEnviarPelaApi({
    pedido,
    envioAnterior,
    provedor: provedorDe(operadora),
    agoraMs: Date.now(),
    ajuste: ajuste && { ...ajuste, temCredencial: !!credencial },
  })
  // Past this line both ajuste and credencial are known to be present, which the code below relies
  // on.
  if (motivo || !ajuste || !credencial) throw recusa(motivo)
  // Any earlier attempt, even a failed or released one, needs both the confirmation and a written
  // reason; a first attempt needs neither.
  if (envioAnterior && !(confirmouQueNaoSubiu && motivoEscrito(motivoConfirmacao)))
    throw recusa('Já houve uma tentativa: confirme que o pedido não chegou à fornecedora, e diga como conferiu.')
  const { ambiente } = ajuste
  const envio = { empresaId, ambiente, ...autoriaDe(ator) }
  // If the process stops after this write, the document stays 'enviando', which counts as
  // uncertain after the time limit instead of looking as if nothing had been sent.
  t.gravar(caminhoDoEnvio(ator.orgId, pedidoId), { ...envio, estado: 'enviando', motivo: null, orderGroupCode: null })
  const deNovo = envioAnterior ? `, de novo: ${motivoConfirmacao?.trim()}` : ''
  anotarNoPedido(t, ator, pedidoId, `${ator.nome}: enviou pela API${deNovo}`)
  return { ...aberto, credencial, ambiente }
}

async function chamar(conector: Conector, envio: Parameters<Conector>[0]): Promise<Desfecho> {
  // A refusal is a known failure, but a throw is not: the provider may have received the order
  // before the connection dropped, hence 'incerto' and not 'falhou'.
  try {
    const resposta = await conector(envio)
    return 'codigo' in resposta
      ? { estado: 'criado', orderGroupCode: resposta.codigo, motivo: null }
      : { estado: 'falhou', orderGroupCode: null, motivo: resposta.recusa }
  } catch {
    // O erro pode trazer a credencial: não se guarda nem se mostra.
    return {
      estado: 'incerto',
      orderGroupCode: null,
      motivo: 'não houve resposta; confira no portal se o pedido existe.',
    }
  }
}

export async function enviarPelaApi(quem: Quem, tentativa: Tentativa, operadoras: Operadoras) {
  const { banco, ator } = quem
  // The connector is called between the two transactions and not inside one, so running a
  // transaction callback again could not send the order twice.
  const envio = await banco.transacao(t => reservar(t, quem, tentativa, operadoras))
  const desfecho = await chamar(operadoras.conector, envio)
  const { estado: resultado, orderGroupCode, motivo } = desfecho
  const marcadoEnviado = await banco.transacao(async t => {
    // The order is opened again because it may have changed while the provider was answering.
    const aberto = await abrirPedido(quem, t, tentativa.pedidoId)
    // Stored before the early return below, so the outcome is kept even when the order is not
    // marked as sent.
    t.atualizar(caminhoDoEnvio(ator.orgId, tentativa.pedidoId), desfecho)
    const { formaPagamento, datas, linhasVersao } = aberto.pedido
    // Marking needs a code, production, and the same lines that were sent. If version 3 went out
    // and the order is now at version 4, the envio says 'criado' but marcadoEnviado is false.
    if (!orderGroupCode || envio.ambiente !== 'producao' || linhasVersao !== envio.pedido.linhasVersao) return false
    const dados = { numeroOperadora: orderGroupCode, formaPagamento, vencimento: datas?.pagarAte ?? '' }
    const marca = marcarEnviado(aberto.pedido, dados, autoriaDe(ator))
    // When marcarEnviado refuses, no movement is written, yet the outcome above is still stored
    // and the caller gets false.
    if (marca.ok) await gravarMovimento(t, ator, aberto, marca.escrita)
    return marca.ok
  })
  return { resultado, orderGroupCode, marcadoEnviado, motivo }
}
