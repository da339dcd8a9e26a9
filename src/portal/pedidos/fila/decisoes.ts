/*
 * Holds the possible decisions on a request, the check on the written reply and its sending.
 * DECISOES supplies the button labels, the action names and the success messages, and the Decisao
 * type comes from its keys, so a new decision starts there. enviarDecisao doesn't repeat the check
 * for empty fields: the form must run errosDaResposta first.
 */
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { PapelBase } from '@/sessao/tipos'
import { palavraAcusatoria } from '../dadosDoPedido'
import type { ArquivoPreparado } from '../prepararArquivo'
import { chamarPortalPedidoDecidir } from './chamarPortalPedidoDecidir'

export const DECISOES = {
  resolver: { rotulo: 'Responder', fazendo: 'enviar a resposta', feito: 'Resposta enviada.' },
  devolver: {
    rotulo: 'Pedir o que falta',
    fazendo: 'pedir o que falta',
    feito: 'Pedido devolvido à pessoa. O prazo parou.',
  },
  recusar: {
    rotulo: 'Não atender',
    fazendo: 'registrar a recusa',
    feito: 'Resposta enviada. A pessoa vê o motivo no portal.',
  },
} as const
export type Decisao = keyof typeof DECISOES

export interface RespostaEscrita {
  texto: string
  motivo: string
  arquivos: readonly ArquivoPreparado[]
}

/**
 * A field in order gets false, not a missing key. Text made only of spaces counts as empty, and
 * motivo is required only when declining.
 */
export const errosDaResposta = (
  { texto, motivo }: Pick<RespostaEscrita, 'texto' | 'motivo'>,
  decisao: Decisao,
): ErrosPorCampo<'texto' | 'motivo'> => ({
  texto: !texto.trim() && 'Escreva a resposta.',
  motivo: decisao === 'recusar' && !motivo.trim() && 'Escreva o motivo: a pessoa o vê.',
})

/** Nulo quando o Administrador volta para trocar a palavra: nada se enviou. */
export async function enviarDecisao(
  id: string,
  acao: Decisao,
  { texto, motivo, arquivos }: RespostaEscrita,
  papel: PapelBase | null,
): Promise<string | null> {
  // motivo may still hold text typed before the decision was switched, so it is examined, and
  // later sent, only when declining.
  const palavra = palavraAcusatoria(acao === 'recusar' ? `${texto} ${motivo}` : texto)
  // A mais ninguém se pergunta: o servidor recusa, e diz por quê.
  const libera = !!palavra && papel === 'Admin'
  if (
    libera &&
    !(await pedirConfirmacao({
      titulo: `A resposta usa "${palavra}"`,
      tom: 'atencao',
      mensagem:
        'A palavra soa como acusação à pessoa. Prefira "não deu para confirmar". Como Administrador, você pode enviar assim mesmo; fica registrado na linha do tempo.',
      confirmar: 'Enviar assim mesmo',
      cancelar: 'Voltar e trocar',
    }))
  )
    return null
  // liberarTexto goes along only after an Admin has confirmed; spreading false adds no key.
  const resposta = {
    id,
    texto,
    anexos: arquivos.map(({ nome, base64 }) => ({ nome, base64 })),
    ...(libera && { liberarTexto: true }),
  }
  await chamarPortalPedidoDecidir(acao === 'recusar' ? { acao, motivo, ...resposta } : { acao, ...resposta })
  return DECISOES[acao].feito
}
