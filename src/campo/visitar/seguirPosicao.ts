import { paraISO, paraMs } from '@/data/calendario/fuso'
import { estaNaBeirada, FALHA_DE_POSICAO_MS } from '@/data/mapa/lugar'
import { distanciaEmMetros, imprecisa, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import { dentroDaCerca, naCerca, provaDeLugar, type SaidasPorConfirmar, saiuDaCerca } from './cerca'
import {
  type ExecucaoVisita,
  execucaoCompleta,
  montarVisitasDaRota,
  osDe,
  type ParadaDaRota,
  type PontoDaTrilha,
  type RotaDeVisita,
  type VisitaAoPosto,
  visitaCompleta,
  visitaEmCurso,
} from './visitaEstado'

export const MAXIMO_DE_PONTOS = 500
/** Quem anda deixa um ponto de tanto em tanto: mais espaçados, o caminho cortava as esquinas. */
const PONTO_DE_QUEM_ANDA_MS = 30_000
/** A partir de tantos pontos rareiam: de meio em meio minuto, quem passa o dia ao volante perdia a manhã. */
const PONTOS_SEM_RAREAR = 300
const PONTO_DE_QUEM_ANDA_HA_MUITO_MS = 75_000
const PONTO_DE_QUEM_ESTA_PARADO_MS = 5 * 60_000
const ANDOU_M = 40

/** O que o telefone sabe enquanto a tela está aberta, e não se guarda. */
export interface MemoriaDaRota {
  ultimoPonto: PontoDaTrilha | null
  /** Os postos de cuja chegada já se avisou. */
  avisados: Set<string>
  /** Aqueles em que a pessoa disse "Agora não". */
  dispensados: Set<string>
  vistoNoLocal: Map<string, number>
  /** Até quando já se contou, na visita a cada posto, o tempo sem prova de que a pessoa lá estava. */
  semProvaAte: Map<string, number>
  saidas: SaidasPorConfirmar
}

export const memoriaNova = (): MemoriaDaRota => ({
  ultimoPonto: null,
  avisados: new Set(),
  dispensados: new Set(),
  vistoNoLocal: new Map(),
  semProvaAte: new Map(),
  saidas: new Map(),
})

/** A execução com os postos que a base acrescentou à rota depois de ela começar. */
export function comAsParadasNovas(execucao: ExecucaoVisita, rota: RotaDeVisita): ExecucaoVisita {
  const tem = new Set(execucao.visitas.map(({ postoId }) => postoId))
  const novas = rota.paradas.filter(({ postoId }) => !tem.has(postoId))
  if (!novas.length) return execucao
  const clientes = novas.flatMap(({ clienteId }) => clienteId ?? [])
  return {
    ...execucao,
    visitas: [...execucao.visitas, ...montarVisitasDaRota({ ...rota, paradas: novas })],
    clientesIds: [...new Set([...execucao.clientesIds, ...clientes])],
  }
}

/**
 * As visitas sem a do posto que a base acrescentou a meio, e voltou a tirar antes de alguém lá ir. A que se começou fica, e as dos postos
 * com que a rota começou também.
 */
export function semAsTiradas({ visitas, paradas }: ExecucaoVisita, rota: RotaDeVisita): VisitaAoPosto[] {
  const contam = new Set([...rota.paradas, ...osDe(paradas)].map(({ postoId }) => postoId))
  return paradas ? visitas.filter(({ postoId, chegadaEm }) => chegadaEm || contam.has(postoId)) : visitas
}

/** Fecha-se sozinha quando ele deixa o último posto com tudo feito, e o km do painel não falta. */
export const fechaSozinha = (execucao: ExecucaoVisita, faltaOPainel: boolean): boolean =>
  execucao.status === 'em_andamento' &&
  osDe(execucao.visitas).every(({ saidaEm }) => saidaEm) &&
  execucaoCompleta(execucao) &&
  !faltaOPainel

export interface SaidaRelampago {
  postoNome: string
  minutos: number
}

export interface EfeitoDaPosicao {
  chegouA: ParadaDaRota[]
  relampagos: SaidaRelampago[]
  /** Presente quando alguma visita mudou. */
  visitas?: VisitaAoPosto[]
  ponto?: PontoDaTrilha
}

interface Leitura {
  execucao: ExecucaoVisita
  rota: RotaDeVisita
  posicao: PosicaoDoAparelho
  agora: number
}

/** Uma posição na cerca, ou na beirada dela: quem está em visita não saiu. */
function provaQueEstava(parada: ParadaDaRota, posicao: Omit<PontoDaTrilha, 'em'>): boolean {
  const julgamento = naCerca(parada, posicao)
  return julgamento.onde === 'aqui' || estaNaBeirada(julgamento, posicao.precisaoM)
}

/** Também pelo que a rota guardou: a página pode ter-se aberto de novo, ou a pessoa andar com dois telefones. */
function ultimaVezNoLocal(
  memoria: MemoriaDaRota,
  parada: ParadaDaRota,
  { chegadaEm }: VisitaAoPosto,
  { ultimaPosicao }: ExecucaoVisita,
): number {
  const guardada = ultimaPosicao && provaQueEstava(parada, ultimaPosicao) ? paraMs(ultimaPosicao.em) : null
  return Math.max(paraMs(chegadaEm)!, memoria.vistoNoLocal.get(parada.postoId) ?? 0, guardada ?? 0)
}

/** Numa falha longa não se sabe se ele saiu e voltou. */
function contarSemProva(memoria: MemoriaDaRota, visita: VisitaAoPosto, vistoEm: number, agora: number): VisitaAoPosto {
  if (agora - vistoEm <= FALHA_DE_POSICAO_MS) return visita
  const desde = Math.max(vistoEm, memoria.semProvaAte.get(visita.postoId) ?? 0)
  memoria.semProvaAte.set(visita.postoId, agora)
  return { ...visita, semSinalMin: (visita.semSinalMin ?? 0) + Math.floor((agora - desde) / 60_000) }
}

/**
 * A visita em que se vai registrar um passo. Sem GPS, ou só com uma antena, os passos fazem-se na mesma, e talvez noutro lugar: o
 * tempo de que não há prova fica dito nela. Muda a `memoria`.
 */
export function comOTempoPorProvar(
  memoria: MemoriaDaRota,
  visita: VisitaAoPosto,
  { execucao, parada, agora }: { execucao: ExecucaoVisita; parada: ParadaDaRota; agora: number },
): VisitaAoPosto {
  if (!visitaEmCurso(visita) || visitaCompleta(visita)) return visita
  return contarSemProva(memoria, visita, ultimaVezNoLocal(memoria, parada, visita, execucao), agora)
}

/** Parado, um ponto por outro diz o mesmo; a leitura imprecisa não diz por onde a pessoa passou. */
function pedePonto({ trilha }: ExecucaoVisita, ultimo: PontoDaTrilha, posicao: PosicaoDoAparelho, agora: number) {
  const andou = !imprecisa(posicao) && distanciaEmMetros(ultimo, posicao) > Math.max(ANDOU_M, posicao.precisaoM)
  const andando = trilha.length < PONTOS_SEM_RAREAR ? PONTO_DE_QUEM_ANDA_MS : PONTO_DE_QUEM_ANDA_HA_MUITO_MS
  // O relógio de um telefone adiantado acerta-se a meio da rota.
  return Math.abs(agora - paraMs(ultimo.em)!) >= (andou ? andando : PONTO_DE_QUEM_ESTA_PARADO_MS)
}

/** Uma posição do aparelho: quem chegou, quem saiu, e o ponto da trilha. Muda a `memoria`. */
export function seguirPosicao(memoria: MemoriaDaRota, { execucao, rota, posicao, agora }: Leitura): EfeitoDaPosicao {
  const em = paraISO(agora)
  const efeito: EfeitoDaPosicao = { chegouA: [], relampagos: [] }
  const paradas = new Map(rota.paradas.map(parada => [parada.postoId, parada]))

  const visitas = execucao.visitas.map(visita => {
    const parada = paradas.get(visita.postoId)
    if (!parada) return visita
    const { postoId } = parada
    const saiu = saiuDaCerca(memoria.saidas, { id: postoId, cerca: parada, posicao, agora })
    if (saiu) {
      memoria.avisados.delete(postoId)
      memoria.dispensados.delete(postoId)
    }
    if (!visitaEmCurso(visita)) {
      memoria.vistoNoLocal.delete(postoId)
      if (dentroDaCerca(parada, posicao) && !memoria.avisados.has(postoId) && !visitaCompleta(visita)) {
        memoria.avisados.add(postoId)
        efeito.chegouA.push(parada)
      }
      return visita
    }
    const vistoEm = ultimaVezNoLocal(memoria, parada, visita, execucao)
    if (!saiu) {
      if (!provaQueEstava(parada, posicao)) return visita
      memoria.vistoNoLocal.set(postoId, agora)
      return contarSemProva(memoria, visita, vistoEm, agora)
    }

    const minutos = (agora - paraMs(visita.chegadaEm)!) / 60_000
    if (rota.permanenciaMinMin && minutos < rota.permanenciaMinMin)
      efeito.relampagos.push({ postoNome: parada.postoNome, minutos: Math.max(1, Math.round(minutos)) })
    return { ...visita, saidaEm: em, ultimoSinalNoLocalEm: paraISO(vistoEm), saidaGeo: provaDeLugar(parada, posicao) }
  })
  if (visitas.some((visita, i) => visita !== execucao.visitas[i])) efeito.visitas = visitas

  memoria.ultimoPonto ??= execucao.trilha.at(-1) ?? null
  if (!memoria.ultimoPonto || pedePonto(execucao, memoria.ultimoPonto, posicao, agora)) {
    efeito.ponto = { lat: posicao.lat, lng: posicao.lng, em, precisaoM: Math.round(posicao.precisaoM) }
    memoria.ultimoPonto = efeito.ponto
  }
  return efeito
}
