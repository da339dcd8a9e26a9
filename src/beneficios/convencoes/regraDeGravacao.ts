import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import type { ParametrosDoDp } from '@/folha/parametros'
import type { PoliticaBeneficio } from '../tipos'
import { camposMudados } from './campos'
import { acharPolitica } from './lista'
import { bloqueioDoFechamento } from './retroativo'
import { validarPolitica } from './validarPolitica'

type Dp = Pick<ParametrosDoDp, 'politicasBeneficio' | 'fechadoAte'> | null

const ativasDe = (dp: Dp): PoliticaBeneficio[] =>
  [dp?.politicasBeneficio ?? []].flat().filter(politica => politica?.situacao === 'ativa')

/** Só passa a valer a política sem problemas; a que já vale só muda por uma versão nova, fora dos meses fechados. */
export function mudaSoPorVersao(mudanca: MudancaDeDocumento): boolean {
  const antes = mudanca.antes as Dp
  const eram = ativasDe(antes)
  const ficaram = ativasDe(mudanca.depois as Dp)
  return ficaram.every(politica => {
    const era = acharPolitica(eram, politica.id)
    if (!era) return !validarPolitica(politica).length
    if (camposMudados(era, politica).length) return false
    const { id = '', aPartirDe } = politica.substituidaPor ?? {}
    if (era.substituidaPor) return era.substituidaPor.id === id && era.substituidaPor.aPartirDe === aPartirDe
    if (!aPartirDe) return true
    return acharPolitica(ficaram, id)?.vigenteDe === aPartirDe && !bloqueioDoFechamento(aPartirDe, antes?.fechadoAte)
  })
}
