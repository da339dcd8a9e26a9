import { paraMs } from '@/data/calendario/fuso'
import { semSaltos } from '@/data/mapa/rastro'
import { MAXIMO_DE_PONTOS } from '../../visitar/seguirPosicao'
import type { ExecucaoVisita } from '../../visitar/tipos'
import { kmDaRota } from '../../visitar/visitaFrota'

/** Quanto se andou desde o posto anterior, ou desde o começo da rota; nulo sem trilha que o diga. */
export function kmAteOPosto({ iniciadaEm, trilha, visitas }: ExecucaoVisita, postoId: string): number | null {
  const chegada = paraMs(visitas.find(visita => visita.postoId === postoId)?.chegadaEm)
  if (chegada === null) return null
  const saidas = visitas.flatMap(({ saidaEm }) => paraMs(saidaEm) ?? []).filter(saida => saida <= chegada)
  const partida = Math.max(paraMs(iniciadaEm) ?? 0, ...saidas)
  const ateLa = semSaltos(trilha).filter(({ em }) => paraMs(em)! <= chegada)
  // Da saída só se sabe já longe da porta, ou no posto seguinte, se o telefone dormiu: o caminho começa no ponto de antes dela.
  const porta = ateLa.findLastIndex(({ em }) => paraMs(em)! < partida)
  if (porta < 0 && trilha.length >= MAXIMO_DE_PONTOS) return null
  return kmDaRota({ trilha: ateLa.slice(Math.max(0, porta)) }) || null
}
