import type { EquipeDaRonda, Ronda } from '../tipos'

type ComNomes = Partial<Pick<Ronda, 'guardas' | 'funcionarioId' | 'funcionarioNome' | 'inicioAutomatico'>>

/**
 * A ronda só com os nomes que ainda contam: o de quem saiu da empresa é como se não estivesse. Sem a equipe do posto não se sabe
 * quem saiu, e contam todos.
 */
export function comQuemAindaAFaz<R extends ComNomes>(
  ronda: R,
  equipe: Pick<EquipeDaRonda, 'pessoas'> | null | undefined,
): R {
  if (!equipe) return ronda
  const aqui = new Set(equipe.pessoas.map(({ funcionarioId }) => funcionarioId))
  const { guardas = [], funcionarioId, inicioAutomatico } = ronda
  const ficam = guardas.filter(guarda => aqui.has(guarda.funcionarioId))
  const responsavel = !!funcionarioId && aqui.has(funcionarioId)
  // De quem a ronda já não fala, o início automático não fala por ela.
  const nomeados = [...ficam.map(guarda => guarda.funcionarioId), responsavel && funcionarioId]
  const escolhido = !!inicioAutomatico && nomeados.includes(inicioAutomatico.funcionarioId)
  return {
    ...ronda,
    guardas: ficam,
    ...(!responsavel && { funcionarioId: null, funcionarioNome: null }),
    ...(inicioAutomatico &&
      !escolhido && { inicioAutomatico: { ...inicioAutomatico, funcionarioId: '', funcionarioNome: '' } }),
  }
}

/** Já não está cá o responsável da ronda, ou nenhum dos que ela nomeia. */
export function saiuQuemAFazia(ronda: ComNomes, equipe: Pick<EquipeDaRonda, 'pessoas'> | null | undefined): boolean {
  const { guardas, funcionarioId } = comQuemAindaAFaz(ronda, equipe)
  return (!!ronda.funcionarioId && !funcionarioId) || (!!ronda.guardas?.length && !guardas?.length)
}
