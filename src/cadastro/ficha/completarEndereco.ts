import type { RespostaDoCep } from '@/data/endereco/endereco'
import type { FormularioDaFicha } from './tipos'

/** O que o CEP acrescenta ao endereço: nunca troca o que alguém já preencheu, a não ser o código do município, que é o dele. */
export function completarEndereco(
  form: FormularioDaFicha,
  { logradouro, bairro, localidade, uf, ibge }: RespostaDoCep,
  comEsocial: boolean,
): Partial<FormularioDaFicha> {
  const doCep = { logradouro, bairro, cidade: localidade, uf }
  const faltam = Object.entries(doCep).filter(([campo, valor]) => valor && !form[campo as keyof typeof doCep]?.trim())
  const comMunicipio = comEsocial && ibge
  return {
    ...Object.fromEntries(faltam),
    ...(comMunicipio && { esocial: { ...form.esocial, codMunicEndereco: ibge } }),
  }
}
