import { noServidor } from '@nuvem/cliente/funcoes'
import { comFrase } from '../modelos/tratativa'

const enviar = noServidor<typeof import('../servidor/enviarRelatorioDoChecklist.funcao')>('enviarRelatorioDoChecklist')
const publico =
  noServidor<typeof import('../servidor/relatorioDoChecklistPublico.funcao')>('relatorioDoChecklistPublico')

export const mandarRelatorioDoChecklist = (execId: string) =>
  comFrase(enviar({ execId }), 'O relatório não foi enviado — tente de novo em instantes.')

export const abrirRelatorioDoChecklistPublico = (token: string, sessao: string) =>
  comFrase(
    publico({ acao: 'abrir', token, sessao }),
    'Não consegui abrir o relatório agora — tente de novo em instantes.',
  )

export const pedirCodigoDoChecklistPublico = async (token: string, email: string): Promise<string> => {
  const pedido = publico({ acao: 'pedirCodigo', token, email })
  return (await comFrase(pedido, 'Não consegui pedir o código — tente de novo.')).mensagem ?? ''
}

export const confirmarCodigoDoChecklistPublico = async (
  token: string,
  email: string,
  codigo: string,
): Promise<string> => {
  const pedido = publico({ acao: 'confirmar', token, email, codigo })
  return (await comFrase(pedido, 'Não consegui confirmar o código — tente de novo.')).sessao ?? ''
}

export type RelatorioPublico = NonNullable<Awaited<ReturnType<typeof abrirRelatorioDoChecklistPublico>>['relatorio']>
