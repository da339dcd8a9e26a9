/*
 * Turns a company's saved fiscal data into the strings a form edits, and the edited form back into
 * the map to save. Percentages and monthly rates are read through dadosFiscaisDaEmpresa, while the
 * text fields come straight from empresa.fiscal, so a missing one shows blank. Both directions
 * walk the same two lists, TEXTOS and PERCENTUAIS; a saved field outside them is carried over from
 * the stored map untouched.
 */
import { lerPercentual } from '@/cadastro/empresas/formularioDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { comVirgula } from '@/data/texto/numeros'
import { serieDaDps } from '../codigos'
import { dadosFiscaisDaEmpresa, type ProvedorDaNota } from '../dadosFiscaisDaEmpresa'

export const ROTULO_DO_PROVEDOR: Record<ProvedorDaNota, string> = {
  nacional: 'Direto pelo Emissor Nacional (grátis)',
  focus: 'Intermediário (Focus)',
  simulado: 'Simulado (teste interno, sem valor)',
}

export const TRIBUTOS_APROXIMADOS = {
  pTotTribFed: 'Federais (%)',
  pTotTribEst: 'Estaduais (%)',
  pTotTribMun: 'Municipais (%)',
  pTotTribSN: 'Total do Simples (%)',
} as const

const TEXTOS = ['provedor', 'ambiente', 'municipioIbge', 'serieDps', 'inscricaoMunicipal', 'regime'] as const
const PERCENTUAIS = Object.keys(TRIBUTOS_APROXIMADOS) as (keyof typeof TRIBUTOS_APROXIMADOS)[]

export type CampoFiscal = (typeof TEXTOS)[number] | (typeof PERCENTUAIS)[number]
export type FormularioFiscal = Record<CampoFiscal, string> & { issDoSimplesPorMes: Record<Mes, number> }

export function formularioFiscal(empresa: Pick<Empresa, 'fiscal'>): FormularioFiscal {
  const lidos = dadosFiscaisDaEmpresa(empresa)
  // A month with rate 0 is dropped along with malformed keys. If nothing remains, the empty map
  // becomes null in fiscalParaGravar and the key leaves the saved data.
  const meses = Object.entries(lidos.issDoSimplesPorMes).filter(([mes, pct]) => ehMes(mes) && pct)
  return Object.fromEntries([
    ...TEXTOS.map(campo => [campo, String(empresa.fiscal?.[campo] ?? '')]),
    ...PERCENTUAIS.map(campo => [campo, comVirgula(lidos[campo])]),
    ['issDoSimplesPorMes', Object.fromEntries(meses)],
  ])
}

export const errosDoFormularioFiscal = ({ serieDps }: FormularioFiscal) => ({
  serieDps: !!serieDps.trim() && !serieDaDps(serieDps) && 'A série da DPS tem de ser de 1 a 5 números.',
})

/** O mapa inteiro: o que se esvaziou sai, e o que o cartão não mostra fica como estava. */
export function fiscalParaGravar(form: FormularioFiscal, guardado: Empresa['fiscal']): Record<string, unknown> {
  const campos = {
    ...guardado,
    ...Object.fromEntries(TEXTOS.map(campo => [campo, form[campo].trim()])),
    ...Object.fromEntries(PERCENTUAIS.map(campo => [campo, lerPercentual(form[campo].replace(/[^\d.,]/g, ''))])),
    issDoSimplesPorMes: Object.keys(form.issDoSimplesPorMes).length ? form.issDoSimplesPorMes : null,
  }
  // Null, undefined and '' are removed, but 0 and false stay. Spreading the stored map first is
  // what lets a blanked field override its old value and then disappear.
  return Object.fromEntries(Object.entries(campos).filter(([, valor]) => (valor ?? '') !== ''))
}
