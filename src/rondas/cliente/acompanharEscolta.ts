import { noServidor } from '@nuvem/cliente/funcoes'
import { comFrase } from '@/campo/checklists/modelos/tratativa'
import type { BaixaDoCliente } from './baixa'

const pelo = (token: string) =>
  noServidor<typeof import('./servidor/escoltaPublica.funcao')>('escoltaPublica', { passe: token })

export const abrirEscoltaPublica = (token: string, sessao: string) =>
  comFrase(
    pelo(token)({ acao: 'abrir', token, sessao }),
    'Não consegui abrir o acompanhamento agora — tente de novo em instantes.',
  )

export const pedirCodigoDaEscolta = async (token: string, email: string): Promise<string> => {
  const pedido = pelo(token)({ acao: 'pedirCodigo', token, email })
  return (await comFrase(pedido, 'Não consegui pedir o código — tente de novo.')).mensagem ?? ''
}

export const confirmarCodigoDaEscolta = async (token: string, email: string, codigo: string): Promise<string> => {
  const pedido = pelo(token)({ acao: 'confirmar', token, email, codigo })
  return (await comFrase(pedido, 'Não consegui confirmar o código — tente de novo.')).sessao ?? ''
}

/** Devolve a missão já com a baixa. */
export const darBaixaPeloLink = (token: string, sessao: string, baixa: BaixaDoCliente) =>
  comFrase(
    pelo(token)({ acao: 'baixa', token, sessao, ...baixa }),
    'Não consegui registrar a baixa agora — tente de novo.',
  )

export type EscoltaParaOCliente = NonNullable<Awaited<ReturnType<typeof abrirEscoltaPublica>>['relatorio']>
