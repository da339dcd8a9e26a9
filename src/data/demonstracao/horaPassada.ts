import { diaNoFuso, paraISO, paraMs } from '../calendario/fuso'

const UM_DIA = 24 * 3_600_000

/** Uma hora de hoje a que o relógio ainda não chegou. Os exemplos de outro dia não dependem da hora em que se fazem. */
export function aindaVaiSer(em: string | number): boolean {
  const agora = Date.now()
  return paraMs(em)! > agora && diaNoFuso(em) === diaNoFuso(agora)
}

/** Quando alguém fez o que o exemplo conta: se essa hora de hoje ainda não chegou, foi ontem à mesma hora. */
export const horaPassada = (em: string | number): string => paraISO(aindaVaiSer(em) ? paraMs(em)! - UM_DIA : em)
