import type { Dia, Periodo } from '@/data/calendario/dias'

/** O que se faz num lugar, e já traz consigo os dias dele: o telefone sem sinal e o cliente não leem postos nem feriados. */
export interface NumLugar {
  /** O servidor grava: os dias em que não se espera lá ninguém. */
  semServico?: readonly Periodo[]
}

/** O que ninguém fez neste dia não faltou. Quem lá está pode fazê-lo, e conta. */
export const naoSeEsperaNinguem = ({ semServico }: NumLugar, dia: Dia): boolean =>
  !!semServico?.some(({ de, ate }) => de <= dia && dia <= ate)
