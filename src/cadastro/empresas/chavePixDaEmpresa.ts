/*
 * Tells whether a Pix key may receive in the company's name, giving a warning or null. A key
 * shaped like a CNPJ must equal the company's, and one shaped like a CPF is refused if the company
 * has a CNPJ. Other shapes, an empty key included, give null.
 */
import { comPontoFinal } from '@/data/texto/basico'
import { cpfValido, limparDocumento } from '@/data/texto/documento'

const PARECE_CNPJ = /^\s*[A-Z0-9]{2}\.?[A-Z0-9]{3}\.?[A-Z0-9]{3}\/?[A-Z0-9]{4}-?\d{2}\s*$/i
const PARECE_CPF = /^\s*\d{3}\.?\d{3}\.?\d{3}-?\d{2}\s*$/
/**
 * Two digits, a 9 and eight more: eleven, as in a CPF.
 */
const PARECE_CELULAR = /^\d{2}9\d{8}$/
const TAMANHO_DO_CNPJ = 14

interface QuemEmite {
  nome?: string
  cnpj?: string
}

/** Um celular escrito só com os números também tem onze. */
const ehDePessoaFisica = (chave: string): boolean =>
  PARECE_CPF.test(chave) && (cpfValido(chave) || !PARECE_CELULAR.test(chave))

/** O que há de errado em receber por essa chave em nome da empresa, ou null. */
export function conferirChavePixDaEmpresa(chave: string | null | undefined, { nome, cnpj }: QuemEmite): string | null {
  const daEmpresa = limparDocumento(cnpj)
  const temCnpj = daEmpresa.length === TAMANHO_DO_CNPJ
  const quem = nome?.trim() || 'a empresa que emite'
  const escrita = chave?.trim() ?? ''
  if (PARECE_CNPJ.test(escrita)) {
    if (!temCnpj)
      return `A chave Pix é um CNPJ, mas ${quem} está sem CNPJ no cadastro — não dá para conferir de quem é a conta. Cadastre o CNPJ em Administração › Empresas.`
    // Both sides are compared without punctuation, so the way the key was written does not matter.
    return limparDocumento(escrita) === daEmpresa
      ? null
      : `A chave Pix cadastrada (${escrita}) é de OUTRO CNPJ, não de ${comPontoFinal(quem)} Por segurança a fatura sai sem Pix até corrigir.`
  }
  return ehDePessoaFisica(escrita) && temCnpj
    ? `A chave Pix cadastrada (${escrita}) é um CPF — conta de pessoa física, não de ${comPontoFinal(quem)} Por segurança a fatura sai sem Pix até corrigir.`
    : null
}
