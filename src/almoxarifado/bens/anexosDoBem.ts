import { UM_MEGA } from '@nuvem/comum/arquivos'
import type { AnexoDoBem, Ativo, TipoDeAnexo } from '../tipos'

export const MAIOR_ANEXO = 15 * UM_MEGA

type Capa = { capaAnexoId: string | null; capaUrl: string }

const capaDe = (anexo: AnexoDoBem | undefined): Capa => ({
  capaAnexoId: anexo?.id ?? null,
  capaUrl: anexo?.miniaturaUrl || anexo?.url || '',
})

/** O que a ficha do bem diz dos anexos dele. Sem capa escolhida, ou apagada ela, vale a primeira foto. */
export function resumoDosAnexos(
  { capaAnexoId }: Pick<Ativo, 'capaAnexoId'>,
  anexos: readonly AnexoDoBem[],
): { anexosTipos: TipoDeAnexo[] } & Partial<Capa> {
  const emOrdem = anexos.toSorted((a, b) => (a.enviadoEm < b.enviadoEm ? -1 : 1))
  const anexosTipos = [...new Set(emOrdem.map(({ tipo }) => tipo))]
  if (capaAnexoId && anexos.some(({ id }) => id === capaAnexoId)) return { anexosTipos }
  const primeira = emOrdem.find(({ tipo }) => tipo === 'foto')
  return { anexosTipos, ...(primeira || capaAnexoId ? capaDe(primeira) : {}) }
}
