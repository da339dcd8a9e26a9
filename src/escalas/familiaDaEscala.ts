/*
 * Reads the name of a work schedule into a family and, for cycles, into alternating runs of work
 * and off days. The name is trimmed and tried against the blank, weekly and day-labour forms, then
 * the two cycle notations, and what fits none comes back as 'desconhecida' instead of throwing.
 * The day check builds on that reading: it places a date inside the cycle counted from a base day,
 * and answers null where no cycle or no distance in days is available.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { normalizarTexto } from '@/data/texto/basico'

export interface FamiliaDeEscala {
  /** O nome, aparado. */
  tipo: string
  familia: 'vazia' | 'semanal' | 'diarista' | 'ciclo' | 'desconhecida'
  /** Quantos dias seguidos de trabalho, de folga, de trabalho… */
  corridas: number[] | null
  cicloDias: number | null
  /**
   * Filled when the name is read as hours, as in 24x72; a cycle written in days, such as 4x2,
   * leaves it null.
   */
  horasDoPlantao: number | null
}

/** Os dias de descanso de cada escala semanal; 0 é domingo. */
export const FOLGAS_DA_ESCALA_SEMANAL: Readonly<Record<string, readonly number[]>> = {
  '5x2': [0, 6],
  '44h semanais': [0, 6],
  '6x1': [0],
}

/** Só diz as folgas que a lotação declara. */
export const ESCALA_ESPECIAL = 'Escala Especial'
/**
 * Names are matched exactly, capitals included. A Set also keeps a name like "constructor" from
 * matching something inherited by a plain object.
 */
const ESCALAS_SEMANAIS: ReadonlySet<string> = new Set([...Object.keys(FOLGAS_DA_ESCALA_SEMANAL), ESCALA_ESPECIAL])

const PADRAO_DIARISTA = /^(freelancer|free lancer|freela|diarista|autonomo)$/
const MAXIMO_DIAS_DO_CICLO = 60

/**
 * A cycle must open with work, and its runs must add up to between 2 and 60 days. Later runs may
 * be zero: 4x0 passes, 0x5 does not.
 */
const corridasValidas = (corridas: readonly number[]): boolean => {
  const soma = corridas.reduce((total, dias) => total + dias, 0)
  return corridas.length > 1 && corridas[0]! > 0 && soma > 1 && soma <= MAXIMO_DIAS_DO_CICLO
}

const ciclo = (tipo: string, corridas: number[], horasDoPlantao: number | null = null): FamiliaDeEscala => ({
  tipo,
  familia: 'ciclo',
  corridas,
  cicloDias: corridas.reduce((soma, dias) => soma + dias, 0),
  horasDoPlantao,
})

export function familiaDaEscala(nome: string | null | undefined): FamiliaDeEscala {
  const tipo = (nome ?? '').trim()
  const simples = (familia: FamiliaDeEscala['familia']): FamiliaDeEscala => ({
    tipo,
    familia,
    corridas: null,
    cicloDias: null,
    horasDoPlantao: null,
  })
  if (!tipo) return simples('vazia')
  if (ESCALAS_SEMANAIS.has(tipo)) return simples('semanal')
  if (PADRAO_DIARISTA.test(normalizarTexto(tipo))) return simples('diarista')

  const escritas = /^Ciclo (\d{1,2}(?:-\d{1,2})+)$/.exec(tipo)?.[1]
  if (escritas) {
    const corridas = escritas.split('-').map(Number)
    return corridasValidas(corridas) ? ciclo(tipo, corridas) : simples('desconhecida')
  }
  // Without a match the empty array leaves both numbers undefined, which the next line turns into
  // 'desconhecida'.
  const [, trabalho, folga] = (/^(\d{1,3})x(\d{1,3})$/.exec(tipo) ?? []).map(Number)
  if (trabalho === undefined || folga === undefined) return simples('desconhecida')
  // A pair of hours has to fill whole days: 24x72 gives 96 / 24 = 4, so one day of work and three
  // off. 12x12 gives a single day, fails the minimum of two, and is read below as twelve days on
  // and twelve off.
  const dias = (trabalho + folga) / 24
  const plantao = trabalho >= 12 && trabalho <= 24 && folga >= 12 && Number.isInteger(dias)
  if (plantao && dias >= 2 && dias <= MAXIMO_DIAS_DO_CICLO) return ciclo(tipo, [1, dias - 1], trabalho)
  return corridasValidas([trabalho, folga]) ? ciclo(tipo, [trabalho, folga]) : simples('desconhecida')
}

/** Se o ciclo manda trabalhar no dia; nulo quando a escala não é um ciclo ou não se sabe quando ele começou. */
export function trabalhaNoCiclo(dia: Dia, tipoJornada: string, diaBase: string | null | undefined): boolean | null {
  const { corridas, cicloDias } = familiaDaEscala(tipoJornada)
  const passados = diasEntre(diaBase, dia)
  if (!corridas || !cicloDias || passados === null) return null
  // The remainder of a negative number is negative in JavaScript, so the cycle is added back for
  // days before the base: one day earlier in a two-day cycle goes from -1 to position 1.
  let posicao = ((passados % cicloDias) + cicloDias) % cicloDias
  let corrida = 0
  // Ends inside the array because the position is smaller than the sum of the runs. In 4x2,
  // position 5 uses up the four work days and stops in run 1, an odd index, so the day is off.
  while (posicao >= corridas[corrida]!) posicao -= corridas[corrida++]!
  return corrida % 2 === 0
}
