import type { BatidaLida } from '../../afd/leituraDeBatidas'
import { ehEntrada, mesmoTipo, ORDEM_DAS_BATIDAS } from '../../frequencia/tiposDeBatida'
import { MS_POR_MINUTO } from '../../frequencia/turnosDeBatidas'
import type { TipoDeBatida } from '../../tipos'

export const JORNADA_MAIS_LONGA_MIN = 20 * 60
/** Mais que qualquer almoço, menos que o descanso entre dois dias. */
export const ENTRE_JORNADAS_MIN = 6 * 60

interface Lida extends Pick<BatidaLida, 'ms' | 'grupo' | 'lugar'> {
  /** O da batida que já está no sistema e não muda: a saída dela fecha a jornada, e a entrada abre outra. */
  fixo?: TipoDeBatida
}

function comecaOutra(jornada: readonly Lida[], { ms, grupo, lugar, fixo }: Lida): boolean {
  const primeira = jornada[0]!
  const ultima = jornada.at(-1)!
  // A linha de uma planilha é uma jornada: a saída que ficou sozinha na de ontem não se junta às de hoje.
  if (grupo) return grupo !== ultima.grupo
  return (
    [lugar, fixo].some(tipo => tipo && ehEntrada(tipo)) ||
    [ultima.lugar, ultima.fixo].some(tipo => tipo && mesmoTipo(tipo, 'Saída')) ||
    jornada.length >= ORDEM_DAS_BATIDAS.length ||
    (jornada.length % 2 === 0 && ms - ultima.ms >= ENTRE_JORNADAS_MIN * MS_POR_MINUTO) ||
    ms - primeira.ms > JORNADA_MAIS_LONGA_MIN * MS_POR_MINUTO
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
  return dela.length === 1 && mesmoTipo(dela[0]!.fixo, 'Saída') ? ['Saída'] : ORDEM_DAS_BATIDAS
}

/** O arquivo só diz a hora: o tipo sai do lugar de cada batida na sua jornada. As de uma pessoa, na ordem em que vieram. */
export function tiposDasBatidasImportadas(batidas: readonly Lida[]): { tipo: TipoDeBatida; jornada: number }[] {
  const jornadas: (Lida & { posicao: number })[][] = []
  for (const batida of batidas.map((lida, posicao) => ({ ...lida, posicao })).sort((a, b) => a.ms - b.ms)) {
    const atual = jornadas.at(-1)
    if (atual && !comecaOutra(atual, batida)) atual.push(batida)
    else jornadas.push([batida])
  }
  const tipos: ReturnType<typeof tiposDasBatidasImportadas> = []
  for (const [jornada, dela] of jornadas.entries()) {
    const dasDela = tiposDaJornada(dela)
    for (const [i, { posicao }] of dela.entries()) tipos[posicao] = { tipo: dasDela[i] ?? 'Saída', jornada }
  }
  return tipos
}
