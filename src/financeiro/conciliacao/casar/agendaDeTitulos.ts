import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { LadoDoTitulo } from './tipos'
import { numeroDoDia } from './titulo'

export interface Oferta {
  lado: LadoDoTitulo
  id: string
  descricao: string
  valorCentavos: number
  data: Dia
  doEvento?: boolean
  /** Quanto do valor são a multa e os juros de uma fatura paga com atraso. */
  encargosCentavos?: number
}

export interface Candidato extends Oferta {
  distanciaDias: number
  valorExato: boolean
}

/** A oferta fica inteira, para quem precisa de saber mais do que um candidato mostra. */
export interface Achada<T extends Oferta> {
  oferta: T
  distanciaDias: number
}

export const comoCandidato = ({ oferta, distanciaDias }: Achada<Oferta>, valorDaLinha: number): Candidato => {
  const { lado, id, descricao, valorCentavos, data, doEvento, encargosCentavos } = oferta
  const valorExato = valorCentavos === Math.abs(valorDaLinha)
  const comEncargos = encargosCentavos && { encargosCentavos }
  return { lado, id, descricao, valorCentavos, data, doEvento, ...comEncargos, distanciaDias, valorExato }
}

export const MAIS_CANDIDATOS = 6

/** Por dia e, dentro dele, por valor: uma folha de milhares de Pix não se compara título a título. */
export type Agenda<T extends Oferta> = Map<number, T[]>

export function montarAgenda<T extends Oferta>(ofertas: readonly T[]): Agenda<T> {
  const emOrdem = ofertas.toSorted((a, b) => a.valorCentavos - b.valorCentavos)
  return agruparPor(emOrdem, ({ data }) => numeroDoDia(data))
}

/** A posição da primeira com este valor, ou mais, numa lista em ordem de valor. */
export function primeiraDesde(emOrdem: readonly { valorCentavos: number }[], valorCentavos: number): number {
  let [inicio, fim] = [0, emOrdem.length]
  while (inicio < fim) {
    const meio = (inicio + fim) >> 1
    if (emOrdem[meio]!.valorCentavos < valorCentavos) inicio = meio + 1
    else fim = meio
  }
  return inicio
}

interface Procura<T> {
  data: Dia
  valorCentavos: number
  folga: number
  janelaDeDias: number
  serve?: (oferta: T) => boolean
}

/**
 * Muitos clientes pagam o mesmo no mesmo dia: o título de quem o banco nomeia não fica atrás dos outros, nem de fora. De cada título,
 * uma oferta só.
 */
export function comOsNomeadosPrimeiro<T extends Oferta>(
  procurar: (serve?: (oferta: T) => boolean) => Achada<T>[],
  nomeados: () => readonly ReadonlySet<string>[] | undefined,
): Achada<T>[] {
  const iguais = procurar()
  const deles = (iguais[1] && nomeados()) || []
  const vistos = new Set<string>()
  return [...deles.flatMap(ids => procurar(({ id }) => ids.has(id))), ...iguais]
    .filter(({ oferta: { id } }) => !vistos.has(id) && vistos.add(id))
    .slice(0, MAIS_CANDIDATOS)
}

/** As primeiras que servem: do dia mais perto ao mais longe e, em cada um, do valor mais perto ao mais longe. */
export function procurarNaAgenda<T extends Oferta>(agenda: Agenda<T>, procura: Procura<T>): Achada<T>[] {
  const { valorCentavos: alvo, folga, janelaDeDias, serve = () => true } = procura
  const hoje = numeroDoDia(procura.data)
  const achados = [] as Achada<T>[]
  const diferenca = (oferta: T | undefined) => (oferta ? Math.abs(oferta.valorCentavos - alvo) : Infinity)
  for (let distanciaDias = 0; distanciaDias <= janelaDeDias; distanciaDias++)
    for (const dia of distanciaDias ? [hoje - distanciaDias, hoje + distanciaDias] : [hoje]) {
      const ofertas = agenda.get(dia)
      if (!ofertas) continue
      let acima = primeiraDesde(ofertas, alvo)
      let abaixo = acima - 1
      for (;;) {
        const oferta = diferenca(ofertas[acima]) <= diferenca(ofertas[abaixo]) ? ofertas[acima++] : ofertas[abaixo--]
        if (!oferta || diferenca(oferta) > folga) break
        if (!serve(oferta)) continue
        achados.push({ oferta, distanciaDias })
        if (achados.length === MAIS_CANDIDATOS) return achados
      }
    }
  return achados
}
