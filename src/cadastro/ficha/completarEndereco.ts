import type { RespostaDoCep } from '@/data/endereco/endereco'
import type { FormularioDaFicha } from './tipos'

/** O que o CEP acrescenta ao endereço: nunca troca o que alguém já preencheu. */
export function completarEndereco(
  form: FormularioDaFicha,
  { logradouro, bairro, localidade, uf, ibge }: RespostaDoCep,
  comEsocial: boolean,
): Partial<FormularioDaFicha> {
  const doCep = { logradouro, bairro, cidade: localidade, uf }
  const faltam = Object.entries(doCep).filter(([campo, valor]) => valor && !form[campo as keyof typeof doCep]?.trim())
  const comMunicipio = comEsocial && ibge && !form.esocial?.codMunicEndereco
  return {
    ...Object.fromEntries(faltam),
    ...(comMunicipio && { esocial: { ...form.esocial, codMunicEndereco: ibge } }),
  }
}
