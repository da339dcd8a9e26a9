/*
 * Traces transport routes for many people at once and decides whether each route takes effect or
 * waits as a proposal. The caller supplies the tracing and the saving; this code supplies the
 * queue, the limits, the progress and the outcome of each person. A fixed number of workers draw
 * from one queue and write to one progress object, which is also the final result. viraProposta is
 * used both to name the outcome and to build the new vale, so a caller that saves through
 * valeComARota gets an outcome matching what was stored.
 */
import type { TrechoDeVt, ValeTransporteDaFicha } from '@/cadastro/tipos'
import { aplicarRota, ENDERECO_MINIMO } from '../../transporte/ficha/rotaDoVale'
import { descricaoDaRota, type RotaDeTransporte } from '../../transporte/rotaTransporte'

export interface PessoaARotear {
  id: string
  nome: string
  endereco: string
  /**
   * Null ends the person's turn as "sem-posto", with no tracing call spent.
   */
  destino: { lat: number; lng: number; nome: string } | null
  horaEntrada: string
  /** Os trechos de hoje já dão um valor. */
  temComposicao: boolean
}

export type ComDestino = PessoaARotear & { destino: NonNullable<PessoaARotear['destino']> }

export interface RotaTracada {
  rota: RotaDeTransporte
  valorDiaCentavos: number
  trechos: TrechoDeVt[]
  /** Algum trecho não tem tarifa na tabela. */
  incompleta: boolean
  /** Alguém deu uma rota à pessoa enquanto se esperava por esta. */
  chegouTarde?: boolean
}

/**
 * The order here is the order of the summary. "traçada" and "proposta" are successes; the rest
 * tell why no route came out.
 */
const RESULTADOS = {
  traçada: 'rota(s) aplicada(s)',
  proposta: 'proposta(s) para aprovar',
  'sem-endereco': 'sem endereço',
  'sem-posto': 'sem posto com cerca',
  'sem-rota': 'sem rota no Google',
  erro: 'com erro',
} as const

interface Desfecho {
  resultado: keyof typeof RESULTADOS
  resumo?: string
  valorDiaCentavos?: number
  motivo?: string
}

export type SaidaDaRoteirizacao = Desfecho & Pick<PessoaARotear, 'id' | 'nome'>

export interface ProgressoDaRoteirizacao {
  total: number
  feitos: number
  emAndamento: string[]
  /**
   * In order of completion, which with several workers can differ from the order of the input.
   */
  saidas: SaidaDaRoteirizacao[]
  /**
   * Counts tracings started, including those that fail or find no route. People turned away for
   * lack of address or destination do not count.
   */
  chamadas: number
  cancelado: boolean
  limiteAtingido: boolean
}

interface OpcoesDoLote {
  concorrencia?: number
  limiteChamadas?: number
  aoProgredir?: (progresso: ProgressoDaRoteirizacao) => void
  cancelado?: () => boolean
}

/** O que muda o dinheiro de alguém, ou não se sabe quanto custa, espera uma aprovação. */
const viraProposta = (pessoa: PessoaARotear, rota: RotaTracada): boolean =>
  pessoa.temComposicao || rota.incompleta || rota.chegouTarde === true

export async function rotearEmLote(
  pessoas: readonly PessoaARotear[],
  tracar: (pessoa: ComDestino) => Promise<RotaTracada | null>,
  aplicar: (pessoa: ComDestino, rota: RotaTracada) => Promise<unknown>,
  { concorrencia = 3, limiteChamadas = Number.POSITIVE_INFINITY, aoProgredir, cancelado }: OpcoesDoLote = {},
): Promise<ProgressoDaRoteirizacao> {
  // Reversed so that pop, which takes from the end, serves people in the order given. The copy
  // also leaves the caller's list untouched.
  const fila = pessoas.toReversed()
  const agora: ProgressoDaRoteirizacao = {
    total: pessoas.length,
    feitos: 0,
    chamadas: 0,
    emAndamento: [],
    saidas: [],
    cancelado: false,
    limiteAtingido: false,
  }
  // Copies the two lists so that a progress kept by the listener does not change as the workers go
  // on.
  const avisar = () => aoProgredir?.({ ...agora, emAndamento: [...agora.emAndamento], saidas: [...agora.saidas] })

  async function rotear({ destino, ...pessoa }: PessoaARotear): Promise<Desfecho> {
    if (pessoa.endereco.trim().length < ENDERECO_MINIMO)
      return { resultado: 'sem-endereco', motivo: 'ficha sem endereço completo' }
    if (!destino) return { resultado: 'sem-posto', motivo: 'sem posto com cerca de GPS para usar como destino' }
    const comDestino = { ...pessoa, destino }
    agora.emAndamento.push(pessoa.nome)
    // Counted before the first await. Nothing is awaited between the limit check in trabalhar and
    // this line, so two workers cannot both take the last call: with a limit of 2 and 3 workers,
    // the third finds 2 already counted and stops.
    agora.chamadas++
    avisar()
    try {
      const tracada = await tracar(comDestino)
      if (!tracada) return { resultado: 'sem-rota', motivo: 'o Google não achou transporte público para este trajeto' }
      // Saving is part of the attempt, so a failure here becomes "erro" even though the route was
      // found. The outcome is judged after saving, so a chegouTarde set on the route in the
      // meantime is taken into account.
      await aplicar(comDestino, tracada)
      const resultado = viraProposta(comDestino, tracada) ? 'proposta' : 'traçada'
      return { resultado, resumo: descricaoDaRota(tracada.rota), valorDiaCentavos: tracada.valorDiaCentavos }
    } catch (erro) {
      // A failure in tracing or saving turns into that person's outcome and the batch goes on.
      // Something thrown that is not an Error, or has a blank message, gets the general text.
      return { resultado: 'erro', motivo: (erro instanceof Error && erro.message) || 'falha ao traçar' }
    } finally {
      // Removes one occurrence of the name, so when two people with the same name are in progress
      // the other stays listed.
      agora.emAndamento.splice(agora.emAndamento.indexOf(pessoa.nome), 1)
    }
  }

  async function trabalhar() {
    for (;;) {
      // Once true it stays true for all the workers. Cancelling works between people: those
      // already in progress finish and are recorded.
      agora.cancelado ||= !!cancelado?.()
      // Requires someone still waiting, so 5 people traced with a limit of 5 end without the mark.
      // A cancelled batch is not marked as limited either.
      agora.limiteAtingido ||= !agora.cancelado && fila.length > 0 && agora.chamadas >= limiteChamadas
      const pessoa = agora.cancelado || agora.limiteAtingido ? undefined : fila.pop()
      if (!pessoa) return
      const desfecho = await rotear(pessoa)
      // push returns the new length, which keeps feitos equal to the number of outcomes.
      agora.feitos = agora.saidas.push({ id: pessoa.id, nome: pessoa.nome, ...desfecho })
      avisar()
    }
  }

  // No more workers than people, and at least one: 2 people with a concurrency of 3 give 2
  // workers. With an empty list the single worker finds nothing and returns.
  await Promise.all(Array.from({ length: Math.max(1, Math.min(concorrencia, pessoas.length)) }, trabalhar))
  // A last notice is needed because the cancelled and limit marks can be set after the notice of
  // the last outcome.
  avisar()
  return agora
}

export const resumoDaRoteirizacao = ({ saidas, cancelado, limiteAtingido }: ProgressoDaRoteirizacao): string =>
  [
    ...Object.entries(RESULTADOS).map(([qual, palavras]) => {
      // A zero count is falsy and drops out; with no outcome and no mark the text becomes "nada a
      // fazer".
      const quantas = saidas.filter(({ resultado }) => resultado === qual).length
      return quantas && `${quantas} ${palavras}`
    }),
    cancelado && 'interrompido',
    limiteAtingido && 'limite de chamadas atingido',
  ]
    .filter(Boolean)
    .join(' · ') || 'nada a fazer'

export function valeComARota(
  vale: ValeTransporteDaFicha,
  pessoa: ComDestino,
  tracada: RotaTracada,
  quem: { em: string; porNome: string },
): ValeTransporteDaFicha {
  const { endereco, destino } = pessoa
  const { rota, trechos, valorDiaCentavos } = tracada
  // When the person had no value yet, every fare is known and nobody gave a route in the meantime,
  // the route is applied directly and marked as done in bulk.
  if (!viraProposta(pessoa, tracada))
    return aplicarRota(vale, tracada, { endereco, posto: destino.nome }, { ...quem, valorDiaCentavos, emMassa: true })
  // The current legs stay as they are and go on giving the value; the new route sits beside them,
  // replacing an earlier proposal if there was one.
  return {
    ...vale,
    rotaProposta: {
      trechos,
      resumo: descricaoDaRota(rota),
      duracaoMin: null,
      origem: endereco,
      destino: destino.nome,
      motivo: 'manual',
      em: quem.em,
    },
  }
}
