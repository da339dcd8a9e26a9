/*
 * Works out which stretch of a person's recorded positions belongs to one vehicle use.
 * janelaDoTrajeto turns a use into a window with person, days and limits in milliseconds, or into
 * a message saying why there is none. pontosDoTrajeto then needs that window to pick and order the
 * points, and horaNoTrajeto labels them, relying on that order.
 */
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { posicaoValida } from '@/data/mapa/posicao'
import { diaNoFusoDaFrota } from '../regras/frota'
import type { UsoDoVeiculo } from '../tipos'

const MAXIMO_DE_DIAS = 7
const UM_DIA_MS = 86_400_000

export interface JanelaDoTrajeto {
  uid: string
  nome: string
  dias: string[]
  iniMs: number
  fimMs: number
  /** O carro ainda não voltou. */
  aberto: boolean
}

/** Só se mostra por onde a pessoa andou entre a retirada e a devolução que ela registrou. */
export function janelaDoTrajeto(
  { retirada, devolucao, estado }: UsoDoVeiculo,
  agora: number,
): JanelaDoTrajeto | { motivo: string } {
  if (!retirada)
    return {
      motivo:
        'A retirada deste uso não está no período carregado: sem o começo, não há como saber de onde o trajeto parte.',
    }
  if (!retirada.motoristaUid) return { motivo: 'A retirada não diz quem levou o carro.' }
  // Compared with undefined, not by truthiness, so an empty id also counts as a record made on the
  // post's phone.
  if (retirada.funcionarioId !== undefined)
    return {
      motivo: 'A retirada foi feita no telefone do posto, que não vai com o carro: não há trajeto para mostrar.',
    }
  const iniMs = paraMs(retirada.em)
  if (iniMs === null) return { motivo: 'A hora da retirada está ilegível.' }
  // A missing return alone is not enough: only a use still marked as running may end at agora,
  // otherwise fim stays null and no track is given.
  const aberto = !devolucao && estado === 'em-uso'
  const fim = aberto ? agora : paraMs(devolucao?.em)
  if (fim === null)
    return {
      motivo:
        'Este uso ficou sem devolução: sem o fim, o trajeto não é mostrado (a pessoa não é seguida fora do uso registrado).',
    }
  if (fim < iniMs) return { motivo: 'A devolução está antes da retirada.' }
  const fimMs = Math.min(fim, iniMs + MAXIMO_DE_DIAS * UM_DIA_MS)
  const dias = new Set<string>()
  // Steps of 24 hours can jump over the last day: from 23:00 to 15:00 the next day the loop adds
  // only the first, so the end is added separately and the Set drops a repeat.
  for (let ms = iniMs; ms <= fimMs; ms += UM_DIA_MS) dias.add(diaNoFusoDaFrota(ms))
  dias.add(diaNoFusoDaFrota(fimMs))
  return { uid: retirada.motoristaUid, nome: retirada.motoristaNome, dias: [...dias], iniMs, fimMs, aberto }
}

export function pontosDoTrajeto<P extends Pick<PontoDoRastro, 'uid' | 'em' | 'lat' | 'lng'>>(
  pontos: readonly P[],
  { uid, iniMs, fimMs }: JanelaDoTrajeto,
): P[] {
  const noUso = (em: string) => {
    const ms = paraMs(em)
    return ms !== null && ms >= iniMs && ms <= fimMs
  }
  // filter yields a new array, so sorting leaves the caller's list untouched; em is compared as
  // text, which follows time only while the stamps share one format.
  return pontos
    .filter(ponto => ponto.uid === uid && noUso(ponto.em) && posicaoValida(ponto))
    .sort((a, b) => Number(a.em > b.em) - Number(a.em < b.em))
}

/** Num trajeto de vários dias, a hora sozinha não diz de qual. */
export function horaNoTrajeto(pontos: readonly { em: string }[]): (em: string) => string {
  // Looks only at the first and last points, so the list must already be in time order.
  const dias = new Set([pontos[0], pontos.at(-1)].map(ponto => diaNoFusoDaFrota(ponto?.em)))
  return em => (dias.size > 1 ? `${diaEMes(em)} ${horaDoInstante(em)}` : horaDoInstante(em))
}
