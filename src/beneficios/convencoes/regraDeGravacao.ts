/*
 * Judges a change by comparing the active policies before and after it, matched by id. Drafts are
 * filtered out on both sides, so editing them is free until they become active.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { PoliticaBeneficio } from '../tipos'
import { camposMudados } from './campos'
import { acharPolitica } from './lista'
import { validarPolitica } from './validarPolitica'

type Dp = Pick<ParametrosDoDp, 'politicasBeneficio'> | null

/**
 * The flat() accepts a single policy as well as a list, and a null document gives an empty list.
 */
const ativasDe = (dp: Dp): PoliticaBeneficio[] =>
  [dp?.politicasBeneficio ?? []].flat().filter(politica => politica?.situacao === 'ativa')

/** Só passa a valer a política sem problemas; a que já vale só muda por uma versão nova. */
export function mudaSoPorVersao(mudanca: MudancaDeDocumento): boolean {
  const eram = ativasDe(mudanca.antes as Dp)
  const ficaram = ativasDe(mudanca.depois as Dp)
  return ficaram.every(politica => {
    const era = acharPolitica(eram, politica.id)
    // Newly active, so there is nothing to compare with: validation alone decides.
    if (!era) return !validarPolitica(politica).length
    if (camposMudados(era, politica).length) return false
    const { id = '', aPartirDe } = politica.substituidaPor ?? {}
    // Once a successor is recorded, neither its id nor its start day may change.
    if (era.substituidaPor) return era.substituidaPor.id === id && era.substituidaPor.aPartirDe === aPartirDe
    // A new successor must be active in the same write and start on the announced day: aPartirDe
    // 2026-04-01 needs vigenteDe 2026-04-01.
    return !aPartirDe || acharPolitica(ficaram, id)?.vigenteDe === aPartirDe
  })
}
