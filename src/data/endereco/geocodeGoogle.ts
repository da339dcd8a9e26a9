/*
 * Wraps the server's geocoding call so that its refusals come back as null, and stops calling for
 * a while after a refusal that will not soon change. Address and position lookups all go through
 * `perguntar`, which holds the pause for the whole group. The factory takes the call and the clock
 * as arguments; the instance exported at the end is bound to the real server function.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerFalha } from '@/sessao/erros/falha'
import type { PartesDoEndereco, ResultadoDeEndereco } from './endereco'

export const PAUSA_DO_GEOCODIFICADOR_MS = 600_000

export type Posicao = { lat: number; lng: number }
export type ResultadoDaPosicao = { endereco: string; partes?: PartesDoEndereco | null }
export type PedidoDeGeocodificacao = { endereco: string; numero?: string } | Posicao
export type RespostaDoEndereco = { resultados: ResultadoDeEndereco[] }
type RespostaDaPosicao = { resultados: ResultadoDaPosicao[] }

type Chamar = (pedido: PedidoDeGeocodificacao) => Promise<unknown>

// Recusas que não mudam de um instante para o outro: sem chave, sem o serviço ou sem cota.
const RECUSAS_QUE_PAUSAM = ['failed-precondition', 'not-found', 'resource-exhausted']

/** Nenhuma chamada falha: o que o servidor recusa vira nulo, e uma recusa duradoura cala as chamadas por 10 minutos. */
export function criarGeocodificador(chamar: Chamar, agora: () => number = Date.now) {
  // Time of the last lasting refusal, or 0 when none is in force. The functions returned below
  // share it, so a refusal met by one silences the others.
  let recusadoEm = 0

  async function perguntar<R>(pedido: PedidoDeGeocodificacao): Promise<R | null> {
    if (recusadoEm && agora() - recusadoEm < PAUSA_DO_GEOCODIFICADOR_MS) return null
    try {
      const resposta = await chamar(pedido)
      // An answer lifts the pause, including one from a call that was already under way when the
      // refusal came.
      recusadoEm = 0
      // The type is only asserted; nothing checks the shape of the answer at run time.
      return resposta as R
    } catch (erro) {
      const { codigo } = lerFalha(erro)
      // `includes` rather than equality lets a code with a prefix match too. Other failures give
      // null without starting a pause.
      if (RECUSAS_QUE_PAUSAM.some(recusa => codigo.includes(recusa))) recusadoEm = agora()
      return null
    }
  }

  const geocodificarEndereco = (endereco: string, numero?: string): Promise<RespostaDoEndereco | null> =>
    perguntar({ endereco, numero })

  const resultadoDaPosicao = async (lat: number, lng: number): Promise<ResultadoDaPosicao | null> =>
    (await perguntar<RespostaDaPosicao>({ lat, lng }))?.resultados?.[0] ?? null

  // `||` also turns an empty address into null, so callers have a single "no name" value.
  const enderecoDaPosicao = async (lat: number, lng: number): Promise<string | null> =>
    (await resultadoDaPosicao(lat, lng))?.endereco || null

  /** O endereço de muitas posições de uma vez; a que demora demais fica sem nome. */
  async function enderecosDasPosicoes(
    posicoes: readonly Posicao[],
    { tetoPorConsultaMs = 6000, maximo = 40 } = {},
  ): Promise<(Posicao & { endereco: string | null })[]> {
    // Results keep the order of the input, and positions beyond `maximo` are left out rather than
    // returned without a name. The lookups start together, so a refusal cannot hold back the
    // others of the same batch.
    return Promise.all(
      posicoes.slice(0, maximo).map(async ({ lat, lng }) => {
        let alarme: ReturnType<typeof setTimeout> | undefined
        // The limit resolves to null instead of rejecting, so one slow position does not bring
        // down the batch. The request itself is not cancelled.
        const demorou = new Promise<null>(resolver => {
          alarme = setTimeout(resolver, tetoPorConsultaMs, null)
        })
        const endereco = await Promise.race([enderecoDaPosicao(lat, lng), demorou])
        // Without this, a timer would stay pending for up to `tetoPorConsultaMs` after a quick
        // answer.
        clearTimeout(alarme)
        return { lat, lng, endereco }
      }),
    )
  }

  return { geocodificarEndereco, resultadoDaPosicao, enderecoDaPosicao, enderecosDasPosicoes }
}

/**
 * `typeof import` is used only as a type, so it does not load the server module here.
 */
const chamarServidor = noServidor<typeof import('../servidor/geocodificar.funcao')>('geocodificar')

/**
 * A single instance, so the pause is shared by everything that imports these functions.
 */
export const { geocodificarEndereco, resultadoDaPosicao, enderecoDaPosicao, enderecosDasPosicoes } =
  criarGeocodificador(chamarServidor)
