import type { Reuniao } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { type Dia, type Mes, type Periodo, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Batida, BatidasReunidas } from '@/ponto/tipos'
import { criarMemoriaPorPessoa } from './memoriaPorPessoa'

export type BatidasPorPessoa = ReadonlyMap<string, readonly Batida[]>

/** Um turno fica inteiro no dia em que começou: todo período se lê com esta folga para cada lado. */
const DIAS_DE_MARGEM = 2

const mesDoDia = (dia: Dia): Mes => dia.slice(0, 7)

/** Um registro por pessoa e mês, com o que `competenciaDe` diz ser desse mês. */
export const reuniaoPorMes = (lista: string, competenciaDe: (original: DadosCrus) => Mes | null): Reuniao => ({
  lista,
  em(original) {
    const { funcionarioId } = original
    const competencia = competenciaDe(original)
    if (!competencia || typeof funcionarioId !== 'string' || !funcionarioId) return null
    return { id: `${funcionarioId}_${competencia}`, funcionarioId, competencia }
  },
})

const reuniao = (competenciaDe: (dia: Dia) => Mes | null): Reuniao =>
  reuniaoPorMes('batidas', ({ data }) => {
    const dia = diaNoFuso(data)
    return dia ? competenciaDe(dia) : null
  })

export const POR_MES = reuniao(mesDoDia)

/** De quem é um destes registros, sem o abrir. */
export const donoDasReunidas = (id: string): string => id.slice(0, id.lastIndexOf('_'))

/** Os dias em volta de cada dia 1º, sob o mês que começa: a margem de um mês não custa os dois vizinhos inteiros. */
export const POR_VIRADA = reuniao(dia => {
  const adiante = mesDoDia(somarDias(dia, DIAS_DE_MARGEM))
  return adiante === mesDoDia(somarDias(dia, -DIAS_DE_MARGEM)) ? null : adiante
})

export const comMargem = ({ de, ate }: Periodo): Periodo => ({
  de: somarDias(de, -DIAS_DE_MARGEM),
  ate: somarDias(ate, DIAS_DE_MARGEM),
})

export interface Busca<Nome extends string = string> {
  colecao: Nome
  filtros: Filtro[]
}

export const filtroDaPessoa = (funcionarioId?: string): Filtro[] =>
  funcionarioId === undefined ? [] : [['funcionarioId', '==', funcionarioId]]

/** As duas consultas que trazem as batidas do período, de todos ou de uma pessoa. */
export function buscasDasBatidas(
  { de, ate }: Periodo,
  funcionarioId?: string,
): [meses: Busca<'pontos_do_mes'>, viradas: Busca<'pontos_da_virada'>] {
  const primeiro = mesDoDia(de)
  const ultimo = mesDoDia(ate)
  const dela = filtroDaPessoa(funcionarioId)
  const meses: Filtro[] = [
    ['competencia', '>=', primeiro],
    ['competencia', '<=', ultimo],
  ]
  return [
    { colecao: 'pontos_do_mes', filtros: [...dela, ...meses] },
    { colecao: 'pontos_da_virada', filtros: [...dela, ['competencia', 'in', [primeiro, proximaCompetencia(ultimo)]]] },
  ]
}

/** As batidas de uma pessoa no período, do que as duas consultas trouxeram dela. */
export function abridorDasBatidas(periodo: Periodo) {
  const { de, ate } = limitesDoPeriodo(comMargem(periodo))
  return (funcionarioId: string, registros: readonly BatidasReunidas[]): Batida[] => {
    const porId = new Map<string, Batida>()
    for (const { batidas } of registros)
      for (const batida of batidas)
        if (batida.data >= de && batida.data <= ate) porId.set(batida.id, { ...batida, funcionarioId })
    return [...porId.values()].sort((a, b) => (a.data < b.data ? -1 : 1))
  }
}

/**
 * As batidas de milhares de pessoas são metade do que a folha de um mês lê, e abri-las todas prenderia a página: abrem-se
 * as de quem se pede, quando se pedem.
 */
export class BatidasPorAbrir<Fechadas> implements BatidasPorPessoa {
  readonly #abertas = new Map<string, readonly Batida[]>()

  constructor(
    readonly fechadas: ReadonlyMap<string, Fechadas>,
    private readonly abrir: (id: string, dela: Fechadas) => readonly Batida[],
  ) {}

  get(id: string): readonly Batida[] | undefined {
    const fechadas = this.fechadas.get(id)
    if (!fechadas) return undefined
    const abertas = this.#abertas.get(id) ?? this.abrir(id, fechadas)
    this.#abertas.set(id, abertas)
    return abertas
  }

  get size() {
    return this.fechadas.size
  }

  has(id: string): boolean {
    return this.fechadas.has(id)
  }

  keys() {
    return this.fechadas.keys()
  }

  *values(): MapIterator<readonly Batida[]> {
    for (const id of this.keys()) yield this.get(id)!
  }

  *entries(): MapIterator<[string, readonly Batida[]]> {
    for (const id of this.keys()) yield [id, this.get(id)!]
  }

  [Symbol.iterator]() {
    return this.entries()
  }

  forEach(ver: (batidas: readonly Batida[], id: string, todas: BatidasPorPessoa) => void) {
    for (const [id, batidas] of this) ver(batidas, id, this)
  }
}

/** As de todos. Chamado de novo, devolve a mesma lista para quem não mudou. */
export function leitorDasBatidas(periodo: Periodo): (registros: readonly BatidasReunidas[]) => BatidasPorPessoa {
  const abrir = abridorDasBatidas(periodo)
  const lembrar = criarMemoriaPorPessoa<Batida[]>()
  return registros =>
    new BatidasPorAbrir(
      agruparPor(registros, ({ funcionarioId }) => funcionarioId),
      (id, dela) => lembrar(id, dela, () => abrir(id, dela)),
    )
}
