import type { Descritor } from '@/data/rosto/descritor'
import { type CandidatoDoRosto, matchEsperado, matchFace, type ResultadoDoMatch } from '@/data/rosto/matchFace'
import { primeiroNome } from '@/data/texto/basico'

/** A ordem em que se procura: quem se espera nesta noite se confunde com menos gente. */
export interface ListasDeRostos {
  daNoite: readonly CandidatoDoRosto[]
  todos: readonly CandidatoDoRosto[]
}

export interface Procura {
  linha: string
  /** De quem foram as últimas leituras seguidas. */
  seguidas: { id: string; quantas: number } | null
  /** Quadros com um rosto que não é de ninguém. */
  semNinguem: number
}

const APROXIME = 'Aproxime o rosto da câmera...'
export const COMECO_DA_PROCURA: Procura = { linha: APROXIME, seguidas: null, semNinguem: 0 }

const LEITURAS = 2
export const ENTRE_REGISTROS_MS = 60_000

interface Olhar extends ListasDeRostos {
  /** Quem já disse "não sou eu" aos rostos destas pessoas. */
  excluidos: ReadonlySet<string>
  /** Quando cada um se registrou por último neste aparelho. */
  recentes: ReadonlyMap<string, number>
  agora: number
}

const semEles = (lista: readonly CandidatoDoRosto[], excluidos: ReadonlySet<string>) =>
  excluidos.size ? lista.filter(({ funcionarioId }) => !excluidos.has(funcionarioId)) : lista

/** Uma passada da câmera: o que muda na procura e, com leituras seguidas da mesma pessoa, quem é. */
export function olharRosto(
  antes: Procura,
  leitura: Descritor | null,
  { daNoite, todos, excluidos, recentes, agora }: Olhar,
): { procura: Procura; achado?: ResultadoDoMatch } {
  if (!leitura) return { procura: { ...antes, linha: APROXIME, seguidas: null } }
  const restam = semEles(todos, excluidos)
  const achado = matchEsperado(leitura, semEles(daNoite, excluidos), restam) ?? matchFace(leitura, restam)
  if (!achado) {
    const linha = 'Rosto não reconhecido — fale com o coordenador do evento.'
    return { procura: { linha, seguidas: null, semNinguem: antes.semNinguem + 1 } }
  }
  const { funcionarioId: id, nome } = achado.candidate
  const quantas = antes.seguidas?.id === id ? antes.seguidas.quantas + 1 : 1
  const procura = { ...antes, seguidas: { id, quantas } }
  if (quantas < LEITURAS) return { procura: { ...procura, linha: `Confirmando ${primeiroNome(nome)}...` } }
  if (agora - (recentes.get(id) ?? Number.NEGATIVE_INFINITY) < ENTRE_REGISTROS_MS)
    return { procura: { ...procura, linha: 'Registro recente — aguarde um instante.' } }
  return { procura: { ...antes, linha: '', seguidas: null }, achado }
}
