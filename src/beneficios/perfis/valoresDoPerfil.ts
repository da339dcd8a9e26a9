/*
 * Reads and changes the amounts of a benefit profile, hiding that VT, VR and VA keep them in
 * differently named fields. valorDoVale normalises amount and unit, and the monthly total and the
 * summary text are built on it. Changes travel as partial objects in which null means "remove this
 * field", and comMudanca applies them.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../compraDeBeneficio'
import type { PerfilBeneficio, RegraDeDesconto, UnidadeDoVale } from '../tipos'
import { cabeNaCoparticipacao, normalizarRegraDeDesconto } from '../transporte/regraDeDesconto'
import { valeComoNumero } from './perfis'

/**
 * as const keeps the field names as literal types, so perfil[campos.valor] stays typed as the
 * field it names.
 */
export const VALES_DO_PERFIL = {
  VT: { nome: 'Vale-transporte', valor: 'vtValorDiaCentavos', unidade: 'vtUnidade', desconto: 'vtDesconto' },
  VR: { nome: 'Vale-refeição', valor: 'vrValorDiaCentavos', unidade: 'vrUnidade', desconto: 'vrDesconto' },
  VA: { nome: 'Vale-alimentação', valor: 'vaValorCentavos', unidade: 'vaUnidade', desconto: 'vaDesconto' },
} as const

export interface ValorDoVale {
  centavos: number
  unidade: UnidadeDoVale
}

export function valorDoVale(perfil: PerfilBeneficio, vale: Beneficio): ValorDoVale {
  const campos = VALES_DO_PERFIL[vale]
  const valor = perfil[campos.valor]
  const unidade = perfil[campos.unidade]
  // The default differs by vale: without a unit, VA counts as monthly, while VT and VR count as
  // daily.
  const porMes = vale === 'VA' ? unidade !== 'dia' : unidade === 'mes'
  // An amount that valeComoNumero rejects becomes 0, which the summary treats as not granted.
  return { centavos: valeComoNumero(valor) ? Math.round(valor) : 0, unidade: porMes ? 'mes' : 'dia' }
}

export const valorPorExtenso = ({ centavos, unidade }: ValorDoVale): string =>
  `${formatarCentavos(centavos)}/${unidade === 'mes' ? 'mês' : 'dia'}`

export const resumoDosValores = (perfil: PerfilBeneficio): string =>
  (['VR', 'VA', 'VT'] as const)
    .filter(vale => valorDoVale(perfil, vale).centavos)
    .map(vale => `${vale} ${valorPorExtenso(valorDoVale(perfil, vale))}`)
    .join(' · ') || 'sem valores'

/** O mês de quem trabalha de segunda a sexta. */
export const DIAS_DE_UM_MES_COMUM = 22

export function diasDoPerfil({ diasMes }: PerfilBeneficio): number {
  // Tolerates days stored as text with a comma: "21,5" becomes 21.5 and then rounds to 22.
  const dias = Number(String(diasMes).replace(',', '.'))
  // Text that is not a number fails the comparison and gives 0, as negatives do; 40 is cut to 31.
  return dias > 0 ? Math.min(31, Math.round(dias)) : 0
}

export function valeNoMes(perfil: PerfilBeneficio, vale: Beneficio): number {
  const { centavos, unidade } = valorDoVale(perfil, vale)
  // A monthly amount is already the total. A daily one of 2500 cents over 22 days gives 55000.
  return unidade === 'mes' ? centavos : centavos * diasDoPerfil(perfil)
}

/** Nulo tira o campo. */
export type MudancaDoPerfil = { [C in keyof PerfilBeneficio]?: PerfilBeneficio[C] | null }

/**
 * Returns a new profile. Only null drops a field; 0, false and empty lists are kept.
 */
export const comMudanca = (perfil: PerfilBeneficio, mudanca: MudancaDoPerfil): PerfilBeneficio =>
  Object.fromEntries(
    Object.entries({ ...perfil, ...mudanca }).filter(([, valor]) => valor !== null),
  ) as unknown as PerfilBeneficio

export function descontoNoPerfil(vale: Beneficio, escolha: RegraDeDesconto | null): MudancaDoPerfil {
  const regra = normalizarRegraDeDesconto(escolha)
  const campo = VALES_DO_PERFIL[vale].desconto
  // A VR or VA rule that fits the plain percentage is stored there and the detailed field is
  // cleared: a fitting 20% on VR gives { vrDesconto: null, vrCoparticipacaoPct: 20 }.
  if (vale !== 'VT' && cabeNaCoparticipacao(regra))
    return { [campo]: null, [vale === 'VR' ? 'vrCoparticipacaoPct' : 'vaCoparticipacaoPct']: regra?.pct ?? 0 }
  // A null rule removes the field once comMudanca runs, and a fixed amount of 0 is stored as null.
  return { [campo]: regra && { ...regra, fixoCentavos: regra.fixoCentavos || null } }
}
