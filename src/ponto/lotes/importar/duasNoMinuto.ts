import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import type { BatidaLida } from '../../afd/leituraDeBatidas'
import type { Batida, TipoDeBatida } from '../../tipos'
import { type BatidaAImportar, idDaImportada, idDaPrimeira, minutoDe } from './batidaImportada'
import { ENTRE_JORNADAS_MIN, JORNADA_MAIS_LONGA_MIN, PLANTAO_MAIS_LONGO_MIN } from './tiposDasBatidas'

type EmFolga = (dia: Dia) => boolean

/**
 * O relógio só diz a hora, e dois toques parecem uma troca de turno. Não há dúvida quando à volta deste minuto só há uma batida antes e
 * outra depois, a horas dele, e a última é numa folga: ninguém entrava ali, e é ela que fecha o turno que neste minuto começou.
 */
function ehTrocaDeTurno(minutos: readonly number[], i: number, emFolga: EmFolga): boolean {
  const [ultimo, entrada, troca, saida, proximo] = minutos.slice(Math.max(0, i - 2), i + 3)
  if (!proximo || minutos[i] !== troca) return false
  const turnos = [troca! - entrada!, saida! - troca!]
  const descansos = [entrada! - ultimo!, proximo - saida!]
  return (
    turnos.every(turno => turno >= ENTRE_JORNADAS_MIN && turno <= JORNADA_MAIS_LONGA_MIN) &&
    descansos.every(descanso => descanso > JORNADA_MAIS_LONGA_MIN) &&
    emFolga(diaNoFuso(saida! * MS_POR_MINUTO))
  )
}

/**
 * Dois toques no mesmo minuto, ou a linha repetida, trocariam o tipo de todas as batidas seguintes. São mesmo duas a saída de um
 * turno e a entrada no que começa logo, e as de um almoço que não se fez.
 */
export function semAsRepetidas(lidas: readonly BatidaLida[], emFolga: EmFolga): BatidaLida[] {
  const porMinuto = [...agruparPor(lidas, ({ ms }) => minutoDe(ms))].sort(([a], [b]) => a - b)
  const minutos = porMinuto.map(([minuto]) => minuto)
  return porMinuto.flatMap(([, doMinuto], i) => {
    const aDe = (tipo: TipoDeBatida) => doMinuto.find(({ lugar }) => lugar === tipo)
    const [saida, entrada, aoAlmoco, doAlmoco] = [
      aDe('Saída'),
      aDe('Entrada'),
      aDe('Saída Almoço'),
      aDe('Retorno Almoço'),
    ]
    if (saida && entrada && saida.linha !== entrada.linha) return [saida, entrada]
    if (aoAlmoco && doAlmoco) return [aoAlmoco, doAlmoco]
    const [primeira, ultima] = [doMinuto[0]!, doMinuto.at(-1)!]
    return primeira.nsr !== ultima.nsr && ehTrocaDeTurno(minutos, i, emFolga)
      ? [
          { ...primeira, lugar: 'Saída' },
          { ...ultima, lugar: 'Entrada' },
        ]
      : primeira
  })
}

type LidaDoArquivo = Omit<BatidaAImportar, 'tipo'> & { lugar?: TipoDeBatida }

/** As da pessoa que já estão no sistema, no minuto de agora ou naquele em que nasceram. */
function porMinuto(noSistema: readonly Batida[]) {
  const doMinuto = agruparPor(
    noSistema.flatMap(batida =>
      [...new Set([idDaImportada(batida), idDaPrimeira(batida.id)])].map(minuto => ({ minuto, batida })),
    ),
    ({ minuto }) => minuto,
  )
  return (batida: Omit<BatidaAImportar, 'tipo'>) =>
    (doMinuto.get(idDaImportada(batida)) ?? []).map(({ batida }) => batida)
}

/** Se a batida abre ou fecha outra jornada, já inteira, que o arquivo não desmente. */
function leitorDasOutras(noSistema: readonly Batida[], lidas: readonly LidaDoArquivo[]) {
  const noArquivo = agruparPor(lidas, idDaImportada)
  const desmentida = (batida: Batida) =>
    noArquivo.get(idDaImportada(batida))?.every(({ lugar }) => lugar && !mesmoTipo(lugar, batida.tipo))
  const jornadaDe = new Map(
    agruparTurnos(noSistema, PLANTAO_MAIS_LONGO_MIN)
      .filter(({ aberto, marks }) => !aberto && ehEntrada(marks[0]!.tipo))
      .flatMap(({ marks }) => marks.map(batida => [batida, marks] as const)),
  )
  return (batida: Batida, lugar: TipoDeBatida | undefined): boolean => {
    const oposto = lugar === 'Entrada' ? 'Saída' : lugar === 'Saída' && 'Entrada'
    const jornada = oposto && mesmoTipo(batida.tipo, oposto) && jornadaDe.get(batida)
    return !!jornada && !jornada.some(outra => outra !== batida && desmentida(outra))
  }
}

export function leitorDoSistema(noSistema: readonly Batida[], lidas: readonly LidaDoArquivo[], emJornadas: boolean) {
  const noMinutoDe = porMinuto(noSistema)
  const ehDeOutra = emJornadas ? leitorDasOutras(noSistema, lidas) : () => false
  const achadas = lidas.map(lida => {
    const iguais = noMinutoDe(lida).filter(batida => !ehDeOutra(batida, lida.lugar))
    return iguais.find(({ tipo }) => mesmoTipo(tipo, lida.lugar ?? 'Entrada')) ?? iguais.at(-1)
  })
  const donas = new Map<Batida, LidaDoArquivo>()
  for (const [i, achada] of achadas.entries())
    if (achada && (!donas.has(achada) || mesmoTipo(achada.tipo, lidas[i]!.lugar ?? ''))) donas.set(achada, lidas[i]!)
  /** Das duas de um minuto, a que já cá está é só uma: a outra falta. */
  const ehDaOutra = (lida: LidaDoArquivo, achada: Batida) => {
    const dona = donas.get(achada)!
    return dona !== lida && idDaImportada(dona) === idDaImportada(lida)
  }
  return {
    estaSo: (batida: Batida): boolean => noMinutoDe(batida).length === 1,
    /** Pela ordem das lidas. */
    existentes: achadas.map((achada, i) => (achada && !ehDaOutra(lidas[i]!, achada) ? achada : undefined)),
  }
}
