import { somaDe } from '@/data/empresa/somaDe'
import { ehEntrada, mesmoTipo, ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import type { BatidaLida } from '../../afd/leituraDeBatidas'
import type { TipoDeBatida } from '../../tipos'

export const JORNADA_MAIS_LONGA_MIN = 20 * 60
/** O de 24 horas, com as que se fazem a mais. */
export const PLANTAO_MAIS_LONGO_MIN = 28 * 60
/** Mais que qualquer almoço, menos que o descanso entre dois dias. */
export const ENTRE_JORNADAS_MIN = 6 * 60

interface Lida extends Pick<BatidaLida, 'ms' | 'grupo' | 'lugar'> {
  /** O da batida que já está no sistema e não muda: a saída dela fecha a jornada, e a entrada abre outra. */
  fixo?: TipoDeBatida
  /** O que a escala da pessoa espera a esta hora. */
  peloHorario?: 'Entrada' | 'Saída'
  /** Entre a batida anterior e esta, a escala da pessoa passa de um posto a outro. */
  noutroPosto?: boolean
}

type Jornadas = (Lida & { posicao: number })[][]

interface ComoSeparar {
  pelaEscala: boolean
  maisLongaMin: number
}

function comecaOutra(
  jornada: readonly Lida[],
  { ms, grupo, lugar, fixo, peloHorario, noutroPosto }: Lida,
  { pelaEscala, maisLongaMin }: ComoSeparar,
): boolean {
  const primeira = jornada[0]!
  const ultima = jornada.at(-1)!
  // Batida como almoço, a tarde seria do posto da manhã.
  if (noutroPosto && jornada.length % 2 === 0) return true
  // A linha de uma planilha é uma jornada: a saída que ficou sozinha na de ontem não se junta às de hoje.
  if (grupo) return grupo !== ultima.grupo
  const chegaParaOutra = jornada.length % 2 === 0 || (pelaEscala && peloHorario === 'Entrada')
  return (
    [lugar, fixo].some(tipo => tipo && ehEntrada(tipo)) ||
    [ultima.lugar, ultima.fixo].some(tipo => tipo && mesmoTipo(tipo, 'Saída')) ||
    jornada.length >= ORDEM_DAS_BATIDAS.length ||
    (chegaParaOutra && ms - ultima.ms >= ENTRE_JORNADAS_MIN * MS_POR_MINUTO) ||
    ms - primeira.ms > maisLongaMin * MS_POR_MINUTO
  )
}

const SAIDAS: ReadonlySet<TipoDeBatida | undefined> = new Set(['Saída Almoço', 'Saída'])

/** Pelas colunas da planilha, se elas os dizem todos; senão, pela ordem. */
function tiposDaJornada(dela: readonly Lida[]): readonly TipoDeBatida[] {
  const ditos = dela.flatMap(({ lugar }) => lugar ?? [])
  const ditosTodos = ditos.length === dela.length
  // As duas de uma manhã são a entrada e a saída, ainda que a segunda esteja na coluna do almoço.
  const semPar = ditosTodos && (SAIDAS.has(ditos[0]) || !SAIDAS.has(ditos[1]))
  if (dela.length === 2 && !semPar) return ['Entrada', 'Saída']
  if (ditosTodos) return ditos
  const [{ fixo, peloHorario }] = dela as [Lida]
  return dela.length === 1 && mesmoTipo(fixo ?? peloHorario, 'Saída') ? ['Saída'] : ORDEM_DAS_BATIDAS
}

function separarJornadas(emOrdem: Jornadas[number], como: ComoSeparar): Jornadas {
  const jornadas: Jornadas = []
  for (const batida of emOrdem) {
    const atual = jornadas.at(-1)
    if (atual && !comecaOutra(atual, batida, como)) atual.push(batida)
    else jornadas.push([batida])
  }
  return jornadas
}

/** Quanto uma batida sem par pesa, em horas de trabalho: duas pesam mais que um plantão de 12, e menos que uma noite inventada. */
const POR_FECHAR_MS = 7 * 60 * MS_POR_MINUTO

const pesoDe = (jornadas: Jornadas): number =>
  somaDe(jornadas, dela => dela.at(-1)!.ms - dela[0]!.ms + (dela.length % 2) * POR_FECHAR_MS)

/**
 * A entrada que alguém esqueceu faria da saída desse dia uma entrada, e de cada noite até à folga uma jornada. A escala desfaz o engano,
 * mas também pode estar velha, e há quem cubra a noite de outro: só vale onde as jornadas ficam mais curtas com ela.
 */
function jornadasDe(batidas: readonly Lida[], maisLongaMin: number): Jornadas {
  const emOrdem = batidas.map((lida, posicao) => ({ ...lida, posicao })).sort((a, b) => a.ms - b.ms)
  const dosDoisModos = (trecho: Jornadas[number]) =>
    [false, true].map(pelaEscala => separarJornadas(trecho, { pelaEscala, maisLongaMin })) as [Jornadas, Jornadas]
  const comecos = dosDoisModos(emOrdem).map(jornadas => new Set(jornadas.map(([primeira]) => primeira)))
  const trechos: Jornadas = []
  for (const batida of emOrdem)
    if (comecos.every(dele => dele.has(batida))) trechos.push([batida])
    else trechos.at(-1)!.push(batida)
  return trechos.flatMap(trecho => {
    const [soPelasHoras, pelaEscala] = dosDoisModos(trecho)
    return pesoDe(pelaEscala) < pesoDe(soPelasHoras) ? pelaEscala : soPelasHoras
  })
}

/** O arquivo só diz a hora: o tipo sai do lugar de cada batida na sua jornada. As de uma pessoa, na ordem em que vieram. */
export function tiposDasBatidasImportadas(
  batidas: readonly Lida[],
  maisLongaMin = JORNADA_MAIS_LONGA_MIN,
): { tipo: TipoDeBatida; jornada: number }[] {
  const tipos: ReturnType<typeof tiposDasBatidasImportadas> = []
  for (const [jornada, dela] of jornadasDe(batidas, maisLongaMin).entries()) {
    const dasDela = tiposDaJornada(dela)
    for (const [i, { posicao }] of dela.entries()) tipos[posicao] = { tipo: dasDela[i] ?? 'Saída', jornada }
  }
  return tipos
}
