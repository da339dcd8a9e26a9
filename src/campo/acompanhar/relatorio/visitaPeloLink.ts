import { noServidor } from '@nuvem/cliente/funcoes'
import { comFrase } from '../../checklists/modelos/tratativa'

const publico = noServidor<typeof import('../servidor/relatorioDaVisitaPublico.funcao')>('relatorioDaVisitaPublico')

export const abrirRelatorioDaVisitaPublico = (token: string, sessao: string) =>
  comFrase(
    publico({ acao: 'abrir', token, sessao }),
    'Não consegui abrir o relatório agora — tente de novo em instantes.',
  )

export const pedirCodigoDaVisita = async (token: string, email: string): Promise<string> => {
  const pedido = publico({ acao: 'pedirCodigo', token, email })
  return (await comFrase(pedido, 'Não consegui pedir o código — tente de novo.')).mensagem ?? ''
}

export const confirmarCodigoDaVisita = async (token: string, email: string, codigo: string): Promise<string> => {
  const pedido = publico({ acao: 'confirmar', token, email, codigo })
  return (await comFrase(pedido, 'Não consegui confirmar o código — tente de novo.')).sessao ?? ''
}

export type RelatorioPublicoDaVisita = NonNullable<
  Awaited<ReturnType<typeof abrirRelatorioDaVisitaPublico>>['relatorio']
>
