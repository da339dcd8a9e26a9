import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { ehDiaIso } from '../../calendario/dias'
import { diaNoFuso, hoje, paraMs } from '../../calendario/fuso'

/** O que a pessoa respondeu: um dia, `SEMPRE`, vazio (mudou, mas falta dizer quando), ou nulo, se ainda não respondeu. */
export type RespostaDesdeQuando = ValeDesde | null

/**
 * A resposta com que a pergunta abre, pelo dia em que a pessoa foi admitida ou o registro criado: de quem só existe desde este mês,
 * nenhum mês de antes se contou de outro modo.
 */
export const desdeQuandoAoAbrir = (comecou: unknown): RespostaDesdeQuando =>
  (diaNoFuso(comecou) || diaNoFuso(paraMs(comecou))).slice(0, 7) === hoje().slice(0, 7) ? SEMPRE : null

export const erroDoDesdeQuando = (resposta: RespostaDesdeQuando): string | false =>
  resposta !== SEMPRE && !ehDiaIso(resposta) && 'Diga se isto mudou, e a partir de quando, ou se sempre foi assim.'
