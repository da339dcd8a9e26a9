/*
 * Gathers the calls to the server function that handles corrective actions and the place's QR
 * code. Each exported call picks an acao, adds its data and supplies the sentence to show if it
 * fails. chamarTratativa sends the request and comFrase rewrites a failure, so callers can show
 * the error's message as it is.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Dia } from '@/data/calendario/dias'

/**
 * A type-only import: the client gets the server function's request and answer types without
 * loading its code.
 */
type Funcao = typeof import('../servidor/tratativaDoChecklist.funcao')
type Pedido = Parameters<ReturnType<typeof noServidor<Funcao>>>[0]

/** As palavras do próprio servidor ou, quando ele não disse nada que se leia, a frase da chamada. */
export function mensagemDaChamada(erro: unknown, frase: string): string {
  // Accepts anything that was thrown, even null or a plain string, and ends up with an empty text
  // when there is no message.
  const dita = String((erro as { message?: unknown } | null)?.message ?? '').trim()
  // 'internal' is a bare error code and not a sentence, so it is treated like silence and the
  // call's own sentence is used.
  return dita && dita !== 'internal' ? dita : frase
}

/** Uma chamada cuja falha chega à tela já em palavras. */
export async function comFrase<R>(chamada: Promise<R>, frase: string): Promise<R> {
  try {
    // The await is needed here: returning the bare promise would let its rejection skip the catch.
    return await chamada
  } catch (erro) {
    // The original error stays available as the cause.
    throw new Error(mensagemDaChamada(erro, frase), { cause: erro })
  }
}

const chamarTratativa = (pedido: Pedido, frase: string) =>
  comFrase(noServidor<Funcao>('tratativaDoChecklist')(pedido), frase)

export interface ProvasDaCorrecao {
  texto: string
  fotos: string[]
  videos: string[]
}

/**
 * Unwraps the list, so callers get the people and not the whole answer.
 */
export const pessoasDaTratativa = async (acaoId: string) =>
  (await chamarTratativa({ acao: 'pessoas', acaoId }, 'Não consegui carregar a lista de pessoas.')).pessoas

export const atribuirAcao = (acaoId: string, quem: { responsavelUid: string; prazo: Dia }) =>
  chamarTratativa({ acao: 'atribuir', acaoId, ...quem }, 'Não consegui salvar o responsável e o prazo.')

export const resolverAcao = (acaoId: string, provas: ProvasDaCorrecao) =>
  chamarTratativa(
    { acao: 'resolver', acaoId, ...provas },
    'Não consegui marcar como resolvido — confira a internet e tente de novo.',
  )

export const reabrirAcao = (acaoId: string, texto: string) =>
  chamarTratativa({ acao: 'reabrir', acaoId, texto }, 'Não consegui reabrir.')

export const cancelarAcao = (acaoId: string, texto: string) =>
  chamarTratativa({ acao: 'cancelar', acaoId, texto }, 'Não consegui encerrar.')

export const abrirPlanoDeAcao = (execId: string) =>
  chamarTratativa({ acao: 'abrir', execId }, 'Não consegui abrir o plano de ação deste registro.')

export const lerQrDaPlaca = (modeloId: string) =>
  chamarTratativa({ acao: 'qr', modeloId }, 'Não consegui gerar o QR do local.')
