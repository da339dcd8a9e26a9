import { corClara } from '@/data/ui/cor'
import { recolorirRubrica } from '../../aparencia/faixa/imagens'
import type { ModeloDeCracha } from '../tipos'

/** As cores claras que o modelo dá à assinatura: é num cartão escuro, e a tinta com que ela se desenhou não se veria. */
export const coresClarasDaAssinatura = ({ campos }: ModeloDeCracha): string[] => [
  ...new Set(campos.flatMap(({ campo, cor }) => (campo === 'assinatura' && corClara(cor) ? cor : []))),
]

/** A assinatura em cada uma destas cores. */
export async function tingirAssinatura(
  rubrica: string | null | undefined,
  cores: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  if (!rubrica) return new Map()
  return new Map(await Promise.all(cores.map(async cor => [cor, await recolorirRubrica(rubrica, cor)] as const)))
}
