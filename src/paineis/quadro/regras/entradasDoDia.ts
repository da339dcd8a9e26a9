/*
 * Reduces raw punches to the entries that count on one local day, completes them with names and
 * posts, and sorts them. The day is compared after conversion to the local zone, so a punch at
 * 01:00 UTC can belong to the day before.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import type { Ponto } from '@/ponto/tipos'

interface Nomes {
  /** Sem ela, são todas as pessoas. */
  idsVisiveis?: ReadonlySet<string>
  nomeDe: (funcionarioId: string) => string | undefined
  postoDe: (postoId: string) => string | undefined
}

export interface EntradaDoDia {
  id: string
  funcionarioId: string
  nome: string
  posto: string
  hora: string
  /**
   * Sort key; equal instants fall back to ascending id, so the order doesn't depend on the input.
   */
  instanteMs: number
  foraDaCerca: boolean
}

export const bateuForaDaCerca = ({ foraDoLocal, geolocalizacao }: Ponto): boolean =>
  foraDoLocal === true || geolocalizacao === 'Fora do Raio'

/** Quem entrou no dia, do mais recente ao mais antigo. */
export const entradasDoDia = (
  pontos: readonly Ponto[],
  dia: Dia,
  { idsVisiveis, nomeDe, postoDe }: Nomes,
): EntradaDoDia[] =>
  pontos
    .filter(
      ({ tipo, data, desconsiderada, funcionarioId }) =>
        ehEntrada(tipo) &&
        !desconsiderada &&
        diaNoFuso(data) === dia &&
        (!idsVisiveis || idsVisiveis.has(funcionarioId)),
    )
    .map(ponto => {
      // The name stored on the punch wins over the lookup. A missing or unknown post becomes an
      // empty string.
      const { id, funcionarioId, funcionarioNome, postoId, data } = ponto
      return {
        id,
        funcionarioId,
        nome: funcionarioNome || nomeDe(funcionarioId) || seNaoVeio('funcionarios_quadro', 'colaborador removido'),
        posto: (postoId && postoDe(postoId)) || '',
        hora: horaDoInstante(data),
        instanteMs: Date.parse(data),
        foraDaCerca: bateuForaDaCerca(ponto),
      }
    })
    .sort((a, b) => b.instanteMs - a.instanteMs || (a.id < b.id ? -1 : 1))
