import type { Descritor } from '@/data/rosto/descritor'
import { guardarLeitura, type LeituraGuardada, lerAmostras } from '@/data/rosto/faceAmostras'
import { leiturasNecessarias } from '@/data/rosto/faceLimiar'
import { type CandidatoDoRosto, matchEsperado, matchFace, type ResultadoDoMatch } from '@/data/rosto/matchFace'
import type { DesfechoDaProva } from '@/data/rosto/pedirProvaDeVida'
import { primeiroNome } from '@/data/texto/basico'
import type { EtapaDoRelogio } from '../aparelhos/telemetria/falhas'
import type { BiometriaFacial, CoberturaDaBatida, Ponto } from '../tipos'

export interface PessoaIdentificada {
  id: string
  nome: string
  confidence: number
  /** Não é deste relógio: só bate depois de dizer o que cobre. */
  cobertura?: boolean
}

/** Sem o dia, é o de quando se bate. */
export type EscolhaDeCobertura = Omit<CoberturaDaBatida, 'origem' | 'dia'> & Partial<Pick<CoberturaDaBatida, 'dia'>>

interface Acertos {
  id: string
  hits: number
}

/** Do toque no botão até a tela voltar ao descanso, que esquece tudo isto. */
export interface Atendimento {
  estado: 'scanning' | 'unknown' | 'liveness' | 'confirm' | 'success'
  linha: string
  acertos?: Acertos
  /** De alguém que a base conhece, mas que não é deste relógio. */
  acertosDeFora?: Acertos
  naoLiberado?: { nome: string; motivo: string }
  /** Viu-se um rosto que não é de ninguém. */
  desconhecido?: boolean
  /** Reconheceu-se alguém que não chegou a provar que estava ali. */
  semProva?: boolean
  pessoa?: PessoaIdentificada
  /** A que identificou a pessoa: é a ela que se pede a prova de vida. */
  leitura?: Descritor
  paraAprender?: LeituraGuardada
  escolha?: EscolhaDeCobertura
}

export type FalhaNoAtendimento = readonly [etapa: EtapaDoRelogio, codigo: string]

/** O que muda no atendimento depois de um quadro, e quando olhar o próximo. */
export interface Passo {
  muda: Partial<Atendimento>
  esperaMs: number
  falha?: FalhaNoAtendimento
}

export interface RostoLido {
  descriptor: Descritor
  capturaBoa: () => boolean
}

export interface Recusa {
  motivo: string
  podeCobrir: boolean
  /** Não é dela que se recusa: o aparelho perdeu a hora. */
  semHora?: boolean
}

export interface QuemSeAtende {
  daqui: readonly CandidatoDoRosto[]
  /** A base inteira: quem não é daqui ouve o porquê, ou bate como cobertura. */
  deFora?: {
    rostos: readonly CandidatoDoRosto[]
    recusa: (funcionarioId: string) => Recusa | null
  }
  /** Quando cada pessoa bateu nesta tela. */
  recentes: ReadonlyMap<string, number>
}

export const INICIO: Atendimento = { estado: 'scanning', linha: 'Aproxime o rosto da câmera...' }

const ENTRE_BATIDAS_MS = 60_000

/** O que fica na tela quando ela desiste de esperar: quem já se foi embora volta para saber se o ponto contou. */
export function porQueNaoBateu(
  { pessoa, naoLiberado, acertos, semProva, desconhecido }: Atendimento,
  recentes: QuemSeAtende['recentes'],
  semCamera: boolean,
): { frase: string; falha?: FalhaNoAtendimento } {
  if (pessoa || naoLiberado || semCamera) return { frase: 'O ponto NÃO foi batido.' }
  if (acertos && recentes.has(acertos.id)) return { frase: 'O ponto que você bateu há pouco já está registrado.' }
  if (semProva) return { frase: 'Reconheci você, mas não vi você piscar: o ponto NÃO foi batido. Tente de novo.' }
  if (desconhecido)
    return {
      frase: 'Não reconheci o seu rosto: o ponto NÃO foi batido. Tire boné, óculos e máscara, e tente de novo.',
      falha: ['reconhecimento', 'rosto_nao_reconhecido'],
    }
  return { frase: 'Não achei o seu rosto: o ponto NÃO foi batido. Tente de novo.' }
}

export const candidatosDe = (rostos: readonly BiometriaFacial[]): CandidatoDoRosto[] =>
  rostos.map(({ funcionarioId, nome, descriptor, amostras }) => ({
    funcionarioId,
    nome,
    descriptor,
    amostras: lerAmostras(amostras),
  }))

/** O que toda batida por rosto diz de quem a fez. */
export const quemBateu = ({ id, nome, confidence }: PessoaIdentificada) =>
  ({
    funcionarioId: id,
    funcionarioNome: nome,
    metodo: 'facial',
    confianca: Math.round(confidence * 100) / 100,
  }) satisfies Partial<Ponto>

const contar = (antes: Acertos | undefined, id: string): Acertos => ({
  id,
  hits: antes?.id === id ? antes.hits + 1 : 1,
})

const com = (muda: Partial<Atendimento>, passo: Passo): Passo => ({ ...passo, muda: { ...muda, ...passo.muda } })

interface Olhar extends QuemSeAtende {
  atendimento: Atendimento
  rosto: RostoLido
  agora: number
}

function pedirAProva({ rosto, recentes, agora }: Olhar, achado: ResultadoDoMatch, cobertura: boolean): Passo {
  const { funcionarioId: id, nome = '' } = achado.candidate
  if (agora - (recentes.get(id) ?? -Infinity) < ENTRE_BATIDAS_MS)
    return { muda: { linha: 'Ponto recente — aguarde' }, esperaMs: 700 }
  const { descriptor: leitura, capturaBoa } = rosto
  return {
    muda: {
      estado: 'liveness',
      naoLiberado: undefined,
      escolha: undefined,
      pessoa: { id, nome, confidence: achado.confidence, cobertura },
      paraAprender: cobertura ? undefined : guardarLeitura({ achado, leitura, capturaBoa: capturaBoa() }),
      leitura,
    },
    esperaMs: 0,
  }
}

function atenderQuemEhDaqui(olhar: Olhar, achado: ResultadoDoMatch): Passo {
  const acertos = contar(olhar.atendimento.acertos, achado.candidate.funcionarioId)
  const linha = `Confirmando identidade de ${primeiroNome(achado.candidate.nome)}...`
  const muda = { estado: 'scanning' as const, acertos, acertosDeFora: undefined, naoLiberado: undefined, linha }
  if (acertos.hits < leiturasNecessarias(achado.distance)) return { muda, esperaMs: 250 }
  return com(muda, pedirAProva(olhar, achado, false))
}

function atenderQuemNaoEhDaqui(olhar: Olhar): Passo {
  const { atendimento, rosto, daqui, deFora } = olhar
  const achado = deFora && matchFace(rosto.descriptor, deFora.rostos)
  const recusa = achado && deFora.recusa(achado.candidate.funcionarioId)
  const acertosDeFora = recusa ? contar(atendimento.acertosDeFora, achado.candidate.funcionarioId) : undefined
  const linha = daqui.length
    ? 'Rosto não reconhecido — fique de frente, mais perto da câmera'
    : 'Nenhuma pessoa com rosto liberada neste relógio — avise o RH'
  const desconhecido = atendimento.desconhecido || !recusa
  const muda = { estado: 'unknown' as const, acertos: undefined, acertosDeFora, desconhecido, linha }
  // Entre todos os rostos da empresa o engano é mais fácil: a cobertura pede uma leitura a mais.
  if (!recusa || acertosDeFora!.hits < leiturasNecessarias(achado.distance) + Number(recusa.podeCobrir))
    return { muda, esperaMs: 400 }
  if (recusa.podeCobrir) return com(muda, pedirAProva(olhar, achado, true))
  const nome = primeiroNome(achado.candidate.nome)
  const { motivo, semHora } = recusa
  return {
    muda: {
      ...muda,
      naoLiberado: { nome, motivo },
      linha: `${nome}: ${semHora ? 'ponto não batido' : 'não liberado neste relógio'}`,
    },
    esperaMs: 400,
    ...(atendimento.naoLiberado?.nome !== nome && {
      falha: semHora ? ['gravacao', 'relogio_ilegivel'] : ['reconhecimento', 'nao_liberado_neste_relogio'],
    }),
  }
}

export function identificar(
  atendimento: Atendimento,
  rosto: RostoLido | null,
  quem: QuemSeAtende,
  agora: number,
): Passo {
  if (!rosto) return { muda: INICIO, esperaMs: 250 }
  const olhar = { ...quem, atendimento, rosto, agora }
  const achado = matchEsperado(rosto.descriptor, quem.daqui, quem.deFora?.rostos ?? [])
  return achado ? atenderQuemEhDaqui(olhar, achado) : atenderQuemNaoEhDaqui(olhar)
}

/** Depois de uma prova de vida por passar, ninguém fica meio reconhecido: o rosto seguinte pode ser outro. */
export const PROCURA_DE_NOVO: Partial<Atendimento> = {
  ...INICIO,
  pessoa: undefined,
  leitura: undefined,
  acertos: undefined,
  acertosDeFora: undefined,
  semProva: true,
}

export function depoisDaProva(desfecho: DesfechoDaProva): Passo {
  if (desfecho === 'provou') return { muda: { estado: 'confirm' }, esperaMs: 0 }
  const falha: Passo['falha'] = desfecho === 'expirou' ? ['vivacidade', 'prova_de_vida_expirou'] : undefined
  return { muda: PROCURA_DE_NOVO, esperaMs: 130, falha }
}
