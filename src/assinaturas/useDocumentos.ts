import { onde } from '@nuvem/cliente/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { useComFolga } from '@/data/leituras/useComFolga'

const DIAS_LISTADOS = 90

export const inicioDaLista = (): Dia => somarDias(hoje(), -DIAS_LISTADOS)

/** Com quinze mil documentos, um segundo e meio; com cem, ninguém a nota. */
const FOLGA_POR_DOCUMENTO_MS = 0.1

/** Todos, menos os espelhos que já acabaram e não mudam desde esse dia: são milhares por mês. */
export function useDocumentos(desde: Dia = inicioDaLista()) {
  const documentos = useCollection('assinaturas', onde('listadoAte', '>=', desde))
  return useComFolga(documentos, documentos.data.length * FOLGA_POR_DOCUMENTO_MS)
}
