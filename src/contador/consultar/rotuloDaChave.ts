/*
 * Finds the label of a key in the catalogue, then in the given de-para list; an unknown key is
 * shown as it is.
 */
import type { ChaveDoInventario } from '../trava/chavesDaCentral'
import { chaveDoCatalogo } from '../valores/chaves'

export const rotuloDaChave = (chave: string, dePara: readonly ChaveDoInventario[] = []): string =>
  (chaveDoCatalogo(chave) ?? dePara.find(uma => uma.chave === chave))?.rotulo ?? chave
