import type { Procura } from '@nuvem/comum/acesso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso, somarDias } from '../calendario/dias'
import { agoraEmMs, diaNoFuso, hoje } from '../calendario/fuso'
import { MAIOR_DEMORA_MS } from './horaDoAparelho'

/** Por quantos dias se aceita o que fez quem perdeu o acesso, ou o que é de um cliente que entretanto deixou de o ser. */
const DIAS_SEM_SINAL = 7

/** O que mudou antes disto já teve tempo de chegar a todos os telefones, e eles, de entregar o que fizeram. */
export const desdeQuandoEntrega = (): number => agoraEmMs() - DIAS_SEM_SINAL * 86_400_000

/** O que um histórico diz que valia neste instante, e até quando; indefinido se desde então não mudou. */
export const oQueValia = <T>(
  procurar: Procura,
  historico: string,
  [campo, id]: readonly [campo: string, id: string],
  instante: number,
): (T & { ate: number }) | undefined =>
  procurar<T & { ate: number }>(historico, [
    [campo, '==', id],
    ['ate', '>=', instante],
  ]).sort((a, b) => a.ate - b.ate)[0]

export const diaMaisAntigoSemSinal = (): Dia => somarDias(hoje(), -DIAS_SEM_SINAL)

/** Das que acabaram no mesmo dia, di-lo o instante em que cada uma passou à seguinte: a que se apagou não passou a nenhuma. */
const acabouAntes = (uma: DadosCrus, outra: DadosCrus): boolean =>
  uma.ate === outra.ate
    ? Number(uma.passouEm ?? Infinity) < Number(outra.passouEm ?? Infinity)
    : String(uma.ate) < String(outra.ate)

/**
 * Como era, antes de cada mudança, aquilo que um telefone fez num dia: sem sinal, ou perdido e achado semanas depois, ele ainda o
 * conhece assim. O segundo argumento é o campo e o id de que o histórico fala; cada entrada diz em `ate` o dia em que deixou de valer.
 */
export function comoOTelefoneOConhece(
  procurar: Procura,
  historico: string,
  [campo, id]: readonly [campo: string, id: unknown],
  noDia: unknown,
): DadosCrus[] {
  const dia = String(noDia)
  if (!ehDiaIso(dia) || dia < diaNoFuso(agoraEmMs() - MAIOR_DEMORA_MS)) return []
  // Quem está sem sinal desde a véspera não soube do que nela mudou.
  const desde = dia > hoje() ? dia : somarDias(dia, -1)
  const versoes = procurar<DadosCrus>(historico, [
    [campo, '==', id],
    ['ate', '>=', desde],
  ])
  // A que só começou depois, telefone nenhum conhecia; a madrugada ainda é do dia que acabou.
  const seguinte = somarDias(dia, 1)
  const comecouDepois = (versao: DadosCrus) =>
    versoes.some(outra => String(outra.ate) > seguinte && acabouAntes(outra, versao))
  return versoes.filter(versao => !comecouDepois(versao))
}
