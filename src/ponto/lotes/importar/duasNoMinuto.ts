import { agruparPor } from '@/data/empresa/agruparPor'
import type { BatidaLida } from '../../afd/leituraDeBatidas'
import { ehEntrada, mesmoTipo } from '../../frequencia/tiposDeBatida'
import { agruparTurnos } from '../../frequencia/turnosDeBatidas'
import type { Batida, TipoDeBatida } from '../../tipos'
import { type BatidaAImportar, idDaImportada, idDaPrimeira, minutoDe } from './batidaImportada'
import { JORNADA_MAIS_LONGA_MIN } from './tiposDasBatidas'

/**
 * Dois toques no mesmo minuto, ou a linha repetida, trocariam o tipo de todas as batidas seguintes. São mesmo duas a saída de um
 * turno e a entrada no que começa logo, e as de um almoço que não se fez.
 */
export const semAsRepetidas = (lidas: readonly BatidaLida[]): BatidaLida[] =>
  [...agruparPor(lidas, ({ ms }) => minutoDe(ms)).values()].flatMap(doMinuto => {
    const aDe = (tipo: TipoDeBatida) => doMinuto.findLast(({ lugar }) => lugar === tipo)
    const [saida, entrada, aoAlmoco, doAlmoco] = [
      aDe('Saída'),
      aDe('Entrada'),
      aDe('Saída Almoço'),
      aDe('Retorno Almoço'),
    ]
    if (saida && entrada && saida.linha !== entrada.linha) return [saida, entrada]
    return aoAlmoco && doAlmoco ? [aoAlmoco, doAlmoco] : doMinuto.at(-1)!
  })

/** As da pessoa que já estão no sistema, no minuto de agora ou naquele em que nasceram. */
export function leitorDoSistema(noSistema: readonly Batida[], emJornadas: boolean) {
  const doMinuto = agruparPor(
    noSistema.flatMap(batida =>
      [...new Set([idDaImportada(batida), idDaPrimeira(batida.id)])].map(minuto => ({ minuto, batida })),
    ),
    ({ minuto }) => minuto,
  )
  const noMinutoDe = (batida: Omit<BatidaAImportar, 'tipo'>) =>
    (doMinuto.get(idDaImportada(batida)) ?? []).map(({ batida }) => batida)
  const completas = emJornadas
    ? agruparTurnos(noSistema, JORNADA_MAIS_LONGA_MIN).filter(
        ({ aberto, marks }) => !aberto && ehEntrada(marks[0]!.tipo),
      )
    : []
  const pontas = new Map(
    completas.flatMap(({ marks }) =>
      marks.flatMap(batida =>
        ehEntrada(batida.tipo) || mesmoTipo(batida.tipo, 'Saída') ? [[batida, ehEntrada(batida.tipo)] as const] : [],
      ),
    ),
  )
  /** A que abre ou fecha outra jornada, já inteira. */
  const ehDeOutra = (batida: Batida, lugar: TipoDeBatida | undefined) =>
    lugar === 'Entrada' ? pontas.get(batida) === false : lugar === 'Saída' && pontas.get(batida) === true
  return {
    estaSo: (batida: Batida): boolean => noMinutoDe(batida).length === 1,
    existenteDe(lida: Omit<BatidaAImportar, 'tipo'>, lugar: TipoDeBatida | undefined): Batida | undefined {
      const iguais = noMinutoDe(lida).filter(batida => !ehDeOutra(batida, lugar))
      return iguais.find(({ tipo }) => mesmoTipo(tipo, lugar ?? 'Entrada')) ?? iguais.at(-1)
    },
  }
}
