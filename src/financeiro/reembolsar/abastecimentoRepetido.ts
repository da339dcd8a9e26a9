import { paraMs } from '@/data/calendario/fuso'

type Feito = { em: string; km: number | null }

export const HORAS_ENTRE_ABASTECIMENTOS = 6
const KM_QUE_JUSTIFICAM = 150
const MS_POR_HORA = 3_600_000

/** Nulo quando um dos dois não diz o km do painel. */
export const kmEntre = (antes: Feito, depois: Feito): number | null =>
  antes.km === null || depois.km === null ? null : depois.km - antes.km

const andouPouco = (antes: Feito, depois: Feito): boolean => (kmEntre(antes, depois) ?? 0) < KM_QUE_JUSTIFICAM

/** O mesmo carro não precisaria dos dois. */
export function muitoProximos(antes: Feito, depois: Feito): boolean {
  const horas = ((paraMs(depois.em) ?? Number.NaN) - (paraMs(antes.em) ?? Number.NaN)) / MS_POR_HORA
  return horas >= 0 && horas < HORAS_ENTRE_ABASTECIMENTOS && andouPouco(antes, depois)
}

type NoCupom = Feito & { litros: number | null; valorCentavos: number | null }

/** Também o cupom de ontem lançado hoje, com a hora de agora: os mesmos litros pelo mesmo valor. */
export function pareceRepetido(este: NoCupom, outro: NoCupom): boolean {
  const [antes, depois] = (paraMs(este.em) ?? 0) < (paraMs(outro.em) ?? 0) ? [este, outro] : [outro, este]
  const mesmoCupom = este.litros === outro.litros && este.valorCentavos === outro.valorCentavos
  return muitoProximos(antes, depois) || (mesmoCupom && andouPouco(antes, depois))
}
