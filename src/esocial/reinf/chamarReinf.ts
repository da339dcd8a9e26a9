/*
 * Calls the EFD-Reinf server function and puts the outcome into words: mensagemDoErroDaReinf for a
 * call that failed, fraseDaResposta for one that answered, even with a refusal. The server module
 * is referenced only as a type, so this import brings none of its code into the client.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerFalha } from '@/sessao/erros/falha'
import { SEM_EXCLUSAO } from './conferencia'
import type { PedidoAReinf, RespostaDaReinf } from './servidor/reinfAcao.funcao'

export const chamarReinf = (pedido: PedidoAReinf): Promise<RespostaDaReinf> =>
  noServidor<typeof import('./servidor/reinfAcao.funcao')>('reinfAcao')(pedido)

/**
 * The order matters: recognised codes and phrases get their own wording first, then the failure's
 * own phrase passes through, except a bare "internal", which tells the reader nothing and gives
 * way to the last message.
 */
export function mensagemDoErroDaReinf(erro: unknown): string {
  const { codigo, frase } = lerFalha(erro)
  if (codigo === 'not-found' || /not.?found/i.test(frase))
    return 'O serviço da EFD-Reinf ainda não está no ar neste ambiente. Tente mais tarde ou fale com o suporte.'
  if (codigo === 'unauthenticated') return 'Sua sessão expirou. Entre no sistema de novo.'
  if (['unavailable', 'deadline-exceeded'].includes(codigo) || /network|failed to fetch/i.test(frase))
    return 'Sem resposta do servidor agora. Nada foi perdido: tente de novo em instantes.'
  if (frase && !/^internal$/i.test(frase)) return frase
  return 'O servidor da EFD-Reinf não conseguiu responder. Tente de novo; se repetir, fale com o suporte.'
}

export function fraseDaResposta(acao: PedidoAReinf['acao'], resposta: RespostaDaReinf): string {
  const { ok, motivo, problemas = [], entrou = [], aExcluir = [], enviados, aceitos = 0, recusados = 0 } = resposta
  if (!ok)
    return [motivo || 'O servidor recusou.', ...problemas.map(um => `${um.texto} ${um.comoResolver}`)].join(' · ')
  if (acao === 'preparar') {
    const lista = entrou.map(({ tipo, tomador }) => (tomador ? `${tipo} (${tomador})` : tipo)).join(', ')
    // An empty list leaves '' or false here, which the filter below drops; with both gone, the
    // default sentence is used.
    const frases = [
      lista && `${entrou.length} evento(s) na fila: ${lista}.`,
      aExcluir.length > 0 &&
        `A Receita ainda tem no mês ${aExcluir.join(', ')}, sem nota que o sustente (cancelada ou mudou de mês). ${SEM_EXCLUSAO}`,
    ]
    return frases.filter(Boolean).join(' ') || 'Nada novo a preparar: o que a Receita já aceitou bate com as notas.'
  }
  // A count of 0 reads as nothing sent, with motivo as the explanation when there is one.
  if (acao === 'enviar')
    return enviados
      ? `${enviados} evento(s) enviados à Receita — a resposta chega em alguns minutos.`
      : motivo || 'Nada para enviar agora.'
  return acao === 'consultar' ? `Consulta feita: ${aceitos} aceito(s), ${recusados} recusado(s).` : 'Feito.'
}
