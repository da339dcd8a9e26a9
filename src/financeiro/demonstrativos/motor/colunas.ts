/*
 * Splits the facts of a statement among its columns, either by time or by a cost centre such as
 * client or post. The result is two lists in the same order: column i owns the facts at index i.
 * By time, columns come from the chosen step and may gain a comparison period; by centre, there is
 * one column for each id found in the facts. Labels are made unique at the end, without changing
 * the order.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { type ColunaDePeriodo, colunaDeComparacao, periodosDoDemonstrativo } from './periodos'
import type {
  ColunaDoDemonstrativo as Coluna,
  Eixo,
  FatoDoDemonstrativo as Fato,
  RecorteDoDemonstrativo,
} from './tipos'

export type EixoDeCentros = Exclude<Eixo, 'tempo'>
export type NomeNoEixo = (eixo: EixoDeCentros, id: string) => string | undefined

export interface Distribuicao {
  colunas: Coluna[]
  /** Os fatos de cada coluna, na ordem delas; a do total fica vazia. */
  fatos: Fato[][]
}

const TOTAL: Coluna = { id: 'total', rotulo: 'Total', total: true }

const EIXOS: Record<EixoDeCentros, [campo: 'clienteId' | 'postoId' | 'centroCustoId' | 'empresaId', semChave: string]> =
  {
    cliente: ['clienteId', 'Sem cliente'],
    posto: ['postoId', 'Sem posto'],
    setor: ['centroCustoId', 'Sem setor'],
    empresa: ['empresaId', 'Sem empresa'],
  }

export const ehColunaDoPeriodo = ({ total, comparacao }: Coluna): boolean => !total && !comparacao

/**
 * Gives a day such as 2024-03-15 in cash and a month such as 2024-03 otherwise. `contem` cuts the
 * column limits to the same length, so a column starting on 2024-03-10 still takes the whole month
 * in competence.
 */
const quando = (fato: Fato, { regime }: RecorteDoDemonstrativo) => (regime === 'caixa' ? fato.data : fato.competencia)

/** `momento` é um dia, no caixa, ou um mês, na competência. */
const contem = ({ deDia, ateDia }: ColunaDePeriodo, momento: string) =>
  momento >= deDia.slice(0, momento.length) && momento <= ateDia.slice(0, momento.length)

export function cabeNoPeriodo(recorte: RecorteDoDemonstrativo): (fato: Fato) => boolean {
  // The 'periodo' step is used here to get the whole range as a single column; without one, every
  // fact is refused.
  const [periodo] = periodosDoDemonstrativo(recorte.de, recorte.ate, 'periodo')
  return fato => !!periodo && contem(periodo, quando(fato, recorte))
}

/**
 * A period that includes today yields two columns, realized and forecast; one already over yields
 * only the first, one still to come only the second.
 */
const realizadoEPrevisto = (coluna: ColunaDePeriodo, hoje: Dia): ColunaDePeriodo[] => [
  ...(coluna.deDia <= hoje ? [{ ...coluna, modo: 'realizado' as const }] : []),
  ...(coluna.ateDia >= hoje
    ? [{ ...coluna, id: `${coluna.id}|previsto`, rotulo: `${coluna.rotulo} previsto`, modo: 'previsto' as const }]
    : []),
]

function noTempo(fatos: readonly Fato[], recorte: RecorteDoDemonstrativo, hoje: Dia): Distribuicao {
  const inteiros = periodosDoDemonstrativo(recorte.de, recorte.ate, recorte.passo)
  const separa = recorte.regime === 'caixa' && recorte.modo === 'ambos'
  const periodos = separa ? inteiros.flatMap(coluna => realizadoEPrevisto(coluna, hoje)) : inteiros
  // Remembers the column found for each moment, with one map for realized and one for forecast
  // because the same day can belong to different columns. A moment with no column is stored as
  // undefined, hence `has` rather than `get`.
  const achadas = [new Map<string, Coluna | undefined>(), new Map<string, Coluna | undefined>()] as const
  const porColuna = agruparPor(fatos, fato => {
    const momento = quando(fato, recorte)
    const modo = fato.previsto ? 'previsto' : 'realizado'
    const doModo = achadas[fato.previsto ? 1 : 0]
    if (!doModo.has(momento))
      doModo.set(
        momento,
        periodos.find(coluna => contem(coluna, momento) && (coluna.modo ?? modo) === modo),
      )
    // A fact outside all the columns gets an undefined key, which the list at the end never looks
    // up.
    return doModo.get(momento)
  })
  // À parte: um período de mais de um ano divide meses com a sua comparação.
  const comparacao = colunaDeComparacao(recorte)
  if (comparacao)
    porColuna.set(
      comparacao,
      fatos.filter(fato => contem(comparacao, quando(fato, recorte))),
    )
  // A AH olha a coluna da esquerda: um mês não se compara com um período inteiro.
  const ordem = periodos.length > 1 ? [...periodos, TOTAL, comparacao] : [comparacao, ...periodos]
  const colunas = ordem.filter(coluna => coluna !== null)
  // Nothing is grouped under the total, so it gets an empty list.
  return { colunas, fatos: colunas.map(coluna => porColuna.get(coluna) ?? []) }
}

function porCentro(fatos: readonly Fato[], eixo: EixoDeCentros, nomeDe: NomeNoEixo): Distribuicao {
  const [campo, semChave] = EIXOS[eixo]
  // Facts without an id share the empty key, which sorts last whatever its label; an id without a
  // name shows as a dash.
  const centros = [...agruparPor(fatos, fato => fato[campo] ?? '')]
    .map(([chave, dele]) => ({ chave, dele, rotulo: chave ? (nomeDe(eixo, chave) ?? '—') : semChave }))
    .sort((a, b) => Number(!a.chave) - Number(!b.chave) || compararTexto(a.rotulo, b.rotulo))
  return {
    colunas: [...centros.map(({ chave, rotulo }) => ({ id: `centro:${chave}`, rotulo })), TOTAL],
    fatos: [...centros.map(({ dele }) => dele), []],
  }
}

/** Dois postos com o mesmo nome, ou o mesmo dia de dois anos, seriam um campo só na planilha. */
function comRotulosUnicos(colunas: readonly Coluna[]): Coluna[] {
  const iguais = agruparPor(colunas, ({ rotulo }) => rotulo)
  // Names already taken in the spreadsheet, so a post called Conta becomes Conta (2).
  const usados = new Set(['Codigo', 'Conta'])
  return colunas.map(coluna => {
    const { deDia } = coluna
    // Repeated dated labels receive their year first; the numbering below settles what still
    // clashes. Two posts named Norte become Norte and Norte (2).
    const base =
      deDia && iguais.get(coluna.rotulo)!.length > 1 ? `${coluna.rotulo} (${deDia.slice(0, 4)})` : coluna.rotulo
    let rotulo = base
    for (let n = 2; usados.has(rotulo); n++) rotulo = `${base} (${n})`
    usados.add(rotulo)
    // A copy, because TOTAL is shared between calls and must keep its label.
    return { ...coluna, rotulo }
  })
}

export function distribuirPelasColunas(
  aceitos: readonly Fato[],
  recorte: RecorteDoDemonstrativo,
  hoje: Dia,
  nomeDe: NomeNoEixo = (_, id) => id,
): Distribuicao {
  // Centre columns have no dates to test against, so the period is filtered beforehand. By time it
  // is not, since the comparison needs facts from outside the period.
  const { colunas, fatos } =
    recorte.eixo === 'tempo'
      ? noTempo(aceitos, recorte, hoje)
      : porCentro(aceitos.filter(cabeNoPeriodo(recorte)), recorte.eixo, nomeDe)
  return { colunas: comRotulosUnicos(colunas), fatos }
}
