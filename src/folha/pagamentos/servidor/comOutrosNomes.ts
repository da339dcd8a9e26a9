import { CAMPO_ID, MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { nomesDeAntes } from '@/cadastro/servidor/nomesDeAntes'
import { fatiar } from '@/data/empresa/fatiar'
import type { Devido } from '../lerDevidos'

/** O que se deve a cada um, também com os nomes que teve antes, e com o de hoje, se a folha se fechou com outro. */
export async function comOutrosNomes<D extends Devido>(
  banco: Pick<Banco, 'buscar'>,
  ambiente: string,
  devidos: readonly D[],
): Promise<readonly D[]> {
  if (!devidos.some(um => um.funcionarioId)) return devidos
  const deAntes = await nomesDeAntes(banco, ambiente)
  const ids = [...new Set(devidos.flatMap(um => (deAntes.has(um.funcionarioId ?? '') ? um.funcionarioId! : [])))]
  const fichas = await Promise.all(
    fatiar(ids, MAXIMO_DE_VALORES).map(fatia =>
      banco.buscar(`orgs/${ambiente}/funcionarios_quadro`, { filtros: [[CAMPO_ID, 'in', fatia]] }),
    ),
  )
  const nomesDe = new Map(fichas.flat().map(({ id, nome }) => [id, [nome, ...deAntes.get(id)!]]))
  return devidos.map(um => {
    const outrosNomes = nomesDe.get(um.funcionarioId ?? '')?.filter(nome => nome !== um.nome)
    return outrosNomes ? { ...um, outrosNomes } : um
  })
}
