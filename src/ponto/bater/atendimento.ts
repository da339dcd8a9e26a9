import type { Descritor } from '@/data/rosto/descritor'
import { guardarLeitura, type LeituraGuardada, lerAmostras } from '@/data/rosto/faceAmostras'
import { leiturasNecessarias } from '@/data/rosto/faceLimiar'
import { type CandidatoDoRosto, matchEsperado, matchFace, type ResultadoDoMatch } from '@/data/rosto/matchFace'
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

interface ProvaDeVida {
  /** A maior abertura dos olhos já vista. */
  baseline: number
  closedSeen: boolean
  startedAt: number
  noseStart: number
  faceW: number
  quadrosSemRosto: number
}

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
  pessoa?: PessoaIdentificada
  prova?: ProvaDeVida
  paraAprender?: LeituraGuardada
  escolha?: EscolhaDeCobertura
}

/** O que muda no atendimento depois de um quadro, e quando olhar o próximo. */
export interface Passo {
  muda: Partial<Atendimento>
  esperaMs: number
  falha?: [etapa: EtapaDoRelogio, codigo: string]
}

export interface GestoDoRosto {
  olhos: number
  narizX: number
  largura: number
}

export interface RostoLido extends GestoDoRosto {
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
const PRAZO_DA_PROVA_MS = 12_000
const QUADROS_SEM_ROSTO = 8
const OLHOS_FECHADOS = 0.8
const OLHOS_REABERTOS = 0.9
const MOVIMENTO_DA_CABECA = 0.07
const ENTRE_QUADROS_DA_PROVA_MS = 130
const PISQUE = 'Pisque os olhos devagar'

/** O que fica na tela quando ela desiste de esperar: quem já se foi embora volta para saber se o ponto contou. */
export function porQueNaoBateu(
  { pessoa, naoLiberado, acertos }: Atendimento,
  recentes: QuemSeAtende['recentes'],
  semCamera: boolean,
) {
  if (pessoa || naoLiberado || semCamera) return 'O ponto NÃO foi batido.'
  if (acertos && recentes.has(acertos.id)) return 'O ponto que você bateu há pouco já está registrado.'
  return 'Não achei o seu rosto: o ponto NÃO foi batido. Tente de novo.'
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
  const { olhos, narizX, largura, descriptor: leitura, capturaBoa } = rosto
  return {
    muda: {
      estado: 'liveness',
      linha: PISQUE,
      naoLiberado: undefined,
      escolha: undefined,
      pessoa: { id, nome, confidence: achado.confidence, cobertura },
      paraAprender: cobertura ? undefined : guardarLeitura({ achado, leitura, capturaBoa: capturaBoa() }),
      prova: {
        baseline: olhos,
        closedSeen: false,
        startedAt: agora,
        noseStart: narizX,
        faceW: largura || 1,
        quadrosSemRosto: 0,
      },
    },
    esperaMs: ENTRE_QUADROS_DA_PROVA_MS,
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
  const muda = { estado: 'unknown' as const, acertos: undefined, acertosDeFora, linha }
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

const DESISTIU = { ...INICIO, pessoa: undefined, prova: undefined }

/** Passa quem pisca ou vira a cabeça. */
export function provarVida(prova: ProvaDeVida, gesto: GestoDoRosto | null, agora: number): Passo {
  if (!gesto) {
    const quadrosSemRosto = prova.quadrosSemRosto + 1
    return {
      muda: quadrosSemRosto > QUADROS_SEM_ROSTO ? DESISTIU : { prova: { ...prova, quadrosSemRosto } },
      esperaMs: 160,
    }
  }
  const esperaMs = ENTRE_QUADROS_DA_PROVA_MS
  const baseline = Math.max(prova.baseline, gesto.olhos)
  const closedSeen = prova.closedSeen || gesto.olhos < OLHOS_FECHADOS * baseline
  const piscou = closedSeen && gesto.olhos > OLHOS_REABERTOS * baseline
  const mexeu = Math.abs(gesto.narizX - prova.noseStart) > MOVIMENTO_DA_CABECA * prova.faceW
  if (piscou || mexeu) return { muda: { estado: 'confirm' }, esperaMs }
  if (agora - prova.startedAt > PRAZO_DA_PROVA_MS)
    return { muda: DESISTIU, esperaMs, falha: ['vivacidade', 'prova_de_vida_expirou'] }
  return { muda: { prova: { ...prova, baseline, closedSeen, quadrosSemRosto: 0 } }, esperaMs }
}
