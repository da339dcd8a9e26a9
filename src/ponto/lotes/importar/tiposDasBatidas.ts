import type { BatidaLida } from '../../afd/leituraDeBatidas'
import { ehEntrada, mesmoTipo, ORDEM_DAS_BATIDAS } from '../../frequencia/tiposDeBatida'
import { MS_POR_MINUTO } from '../../frequencia/turnosDeBatidas'
import type { TipoDeBatida } from '../../tipos'
import { minutoDe } from './batidaImportada'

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
  if (grupo && ultima.grupo) return grupo !== ultima.grupo
  return (
    (minutoDe(ms) === minutoDe(ultima.ms) && ultima.lugar === 'Saída' && lugar === 'Entrada') ||
    (!!fixo && ehEntrada(fixo)) ||
    (!!ultima.fixo && mesmoTipo(ultima.fixo, 'Saída')) ||
    jornada.length >= ORDEM_DAS_BATIDAS.length ||
    (jornada.length % 2 === 0 && ms - ultima.ms >= ENTRE_JORNADAS_MIN * MS_POR_MINUTO) ||
    ms - primeira.ms > JORNADA_MAIS_LONGA_MIN * MS_POR_MINUTO
  )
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
  for (const [jornada, dela] of jornadas.entries())
    for (const [i, { posicao, fixo }] of dela.entries()) {
      const ehSaida = dela.length === 2 ? i === 1 : dela.length === 1 && mesmoTipo(fixo, 'Saída')
      tipos[posicao] = { tipo: ehSaida ? 'Saída' : (ORDEM_DAS_BATIDAS[i] ?? 'Saída'), jornada }
    }
  return tipos
}
