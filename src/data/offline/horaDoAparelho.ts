import { paraMs } from '../calendario/fuso'

/** Até esta demora, o aparelho tinha como saber do que já estava no sistema; de mais longe, o registro já aconteceu. */
const DEMORA_COM_SINAL_MS = 10 * 60_000
/** O que espera mais do que isto por sinal já não prova a que horas foi. */
export const MAIOR_DEMORA_MS = 30 * 86_400_000

/** O que se fez sem sinal entra, e alguém confere: recusá-lo apagaria o que aconteceu. */
export const chegouTarde = (em: unknown, agora: Date | number): boolean =>
  +agora - (paraMs(em) ?? +agora) > DEMORA_COM_SINAL_MS

/** A hora que o aparelho diz, se pode ser verdade: um relógio adiantado, ou atrasado de mais de 30 dias, está errado. */
export function horaAceita(dita: unknown, agora: Date | number): Date {
  const ms = paraMs(dita)
  return new Date(ms === null || ms > +agora || ms < +agora - MAIOR_DEMORA_MS ? agora : ms)
}
