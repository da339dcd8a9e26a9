/*
 * Applies a percentage to the chosen cent values of a benefit profile and writes the results on a
 * new version that starts in the given month, returning it with the list of changes. A null result
 * means nothing was adjusted. The other function puts the saved values back into the version an
 * edit has just closed.
 */
import type { Mes } from '@/data/calendario/dias'
import type { PerfilBeneficio } from '../tipos'
import { type Autoria, copiaDoPerfil, novaVersaoDoPerfil, valeComoNumero } from './perfis'

export const CAMPOS_REAJUSTAVEIS_DO_PERFIL = ['vrValorDiaCentavos', 'vaValorCentavos', 'vtValorDiaCentavos'] as const

export interface Reajuste {
  pct: number
  aPartirDe: Mes
  campos: readonly string[]
}

export const percentualDeReajusteServe = (pct: number): boolean =>
  Number.isFinite(pct) && pct !== 0 && pct >= -50 && pct <= 100

export function reajustarPerfil(perfil: PerfilBeneficio, { pct, aPartirDe, campos }: Reajuste, quem: Autoria) {
  const novo = percentualDeReajusteServe(pct) ? novaVersaoDoPerfil(perfil, aPartirDe, quem) : null
  if (!novo) return null
  // The percentage becomes a whole factor with two decimals kept: 4.5 gives 10450, so 3333 cents
  // become 3482.985 and are stored as 3483.
  const fator = Math.round((100 + pct) * 100)
  const mudancas = CAMPOS_REAJUSTAVEIS_DO_PERFIL.flatMap(campo => {
    const atual = perfil[campo]
    const antes = campos.includes(campo) && valeComoNumero(atual) ? Math.round(atual) : 0
    const depois = Math.round((antes * fator) / 10_000)
    return depois === antes ? [] : { campo, antes, depois }
  })
  for (const { campo, depois } of mudancas) novo[campo] = depois
  return mudancas.length ? { perfil: novo, mudancas } : null
}

/**
 * Quem digita o valor novo e só depois abre a versão não pode levá-lo aos meses de antes: a versão que acaba de ser
 * fechada fica com o que estava salvo.
 */
export function comOPassadoSalvo(aberto: PerfilBeneficio, salvo: PerfilBeneficio | undefined): PerfilBeneficio {
  const fechada = aberto.anteriores?.at(-1)
  // A missing start month counts as null on both sides, so undefined and null still match.
  if (!salvo || !fechada || (fechada.de ?? null) !== (salvo.vigenteDe ?? null)) return aberto
  return { ...aberto, anteriores: aberto.anteriores!.with(-1, { ...fechada, ...copiaDoPerfil(salvo) }) }
}
