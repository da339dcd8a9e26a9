/*
 * Reads the text of a PDF's pages by handing the app's worker-backed reader to textoDoPdf.
 */
import { leitorDePdfComWorker } from '@/data/pdf/leitor'
import type { TextoDaPagina } from './linhasDaPagina'
import { textoDoPdf } from './textoDoPdf'

export const textoDasPaginas = async (bytes: Uint8Array | ArrayBuffer): Promise<TextoDaPagina[]> =>
  textoDoPdf(await leitorDePdfComWorker(), bytes)
