import { preencherTexto } from '@/noites/textos/preencherTexto'
import type { ChaveDoTexto } from '../noite/textosDosLinks'

/** O texto do ambiente com os lugares dele preenchidos. */
export const textoDaPagina =
  (textos: Record<ChaveDoTexto, string>, lugares: Record<string, string>) =>
  (chave: ChaveDoTexto): string =>
    preencherTexto(textos[chave], lugares)
