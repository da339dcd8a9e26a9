import type { EquipeDaRonda, Ronda } from '../tipos'

type Equipe = Pick<EquipeDaRonda, 'pessoas'>

export const daEquipeDoPosto = ({ pessoas }: Equipe): EquipeDaRonda['pessoas'] => pessoas.filter(({ lotada }) => lotada)

type ComNomes = Partial<Pick<Ronda, 'guardas' | 'funcionarioId' | 'funcionarioNome' | 'inicioAutomatico'>>

/**
 * A ronda só com os nomes que ainda contam: o de quem saiu da empresa é como se não estivesse. Sem a equipe do posto não se sabe
 * quem saiu, e contam todos.
 */
export function comQuemAindaAFaz<R extends ComNomes>(ronda: R, equipe: Equipe | null | undefined): R {
  if (!equipe) return ronda
  const aqui = new Set(equipe.pessoas.map(({ funcionarioId }) => funcionarioId))
  const { guardas = [], funcionarioId, inicioAutomatico } = ronda
  const ficam = guardas.filter(guarda => aqui.has(guarda.funcionarioId))
  const responsavel = !!funcionarioId && aqui.has(funcionarioId)
  const nomeados = [...ficam.map(guarda => guarda.funcionarioId), ...(responsavel ? [funcionarioId] : [])]
  // De quem a ronda já não fala, o início automático não fala por ela; a que não nomeia ninguém é da equipe do posto.
  const podemTer = nomeados.length ? nomeados : daEquipeDoPosto(equipe).map(pessoa => pessoa.funcionarioId)
  const escolhido = !!inicioAutomatico && podemTer.includes(inicioAutomatico.funcionarioId)
  return {
    ...ronda,
    guardas: ficam,
    ...(!responsavel && { funcionarioId: null, funcionarioNome: null }),
    ...(inicioAutomatico &&
      !escolhido && { inicioAutomatico: { ...inicioAutomatico, funcionarioId: '', funcionarioNome: '' } }),
  }
}

/** Já não está cá o responsável da ronda, ou nenhum dos que ela nomeia. */
export function saiuQuemAFazia(ronda: ComNomes, equipe: Equipe | null | undefined): boolean {
  const { guardas, funcionarioId } = comQuemAindaAFaz(ronda, equipe)
  return (!!ronda.funcionarioId && !funcionarioId) || (!!ronda.guardas?.length && !guardas?.length)
}
