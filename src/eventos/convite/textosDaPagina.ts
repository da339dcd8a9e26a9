import type { ChaveDoTexto } from '../noite/textosDosLinks'
import { preencherTexto } from '../textos/preencherTexto'

/** A mesma para um CPF que não está aqui, para um de que falta o rosto e para um rosto que não é o dele. */
export const ROSTO_NAO_CONFERE =
  'Não reconhecemos este rosto com este CPF. Confira o CPF e tente num lugar mais claro. Se a empresa ainda não tem a foto do seu rosto, peça à coordenação para a tirar.'

/** O texto do ambiente com os lugares dele preenchidos. */
export const textoDaPagina =
  (textos: Record<ChaveDoTexto, string>, lugares: Record<string, string>) =>
  (chave: ChaveDoTexto): string =>
    preencherTexto(textos[chave], lugares)
