/*
 * Browser-side calls to the `nfseAcao` server function. Each helper sends an object whose `acao`
 * picks the operation, and the reply type follows from that same `acao`. The download helper also
 * turns its reply into a file.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { EntradaDe } from '@nuvem/servidor/funcoes/funcao'
import { baixar } from '@/data/pdf/entrega'
import type { RespostasFiscais } from '../fiscal/servidor/acoesFiscais'
import type { RespostasDaNota } from './servidor/acoesDaNota'
import type { TipoDeArquivoDaNota } from './tipos'

type Modulo = typeof import('./servidor/nfseAcao.funcao')

const chamar = noServidor<Modulo>('nfseAcao')

/**
 * The cast exists only at compile time: nothing here checks the shape of what the server returned.
 */
export const nfseAcao = <Pedido extends EntradaDe<Modulo['default']>>(pedido: Pedido) =>
  chamar(pedido) as Promise<(RespostasDaNota & RespostasFiscais)[Pedido['acao']]>

/** Volta com a nota na fila; o desfecho chega pela própria nota. */
export const emitirNotaDaFatura = (faturaId: string, apesarDaNotaDeFora = false) =>
  nfseAcao({ acao: 'emitir', faturaId, apesarDaNotaDeFora })

export const pedirCancelamentoDaNfse = (notaId: string, motivo: string) =>
  nfseAcao({ acao: 'cancelar', notaId, motivo })

export const consultarMunicipioDaNota = (faturaId: string) => nfseAcao({ acao: 'municipioDaNota', faturaId })

export async function baixarArquivoDaNota(notaId: string, tipo: TipoDeArquivoDaNota): Promise<void> {
  const { nome, base64, contentType } = await nfseAcao({ acao: 'arquivo', notaId, tipo })
  // `atob` gives one character per byte, so `charCodeAt(0)` restores the exact bytes a PDF needs.
  baixar(
    Uint8Array.from(atob(base64), letra => letra.charCodeAt(0)),
    nome,
    contentType,
  )
}
