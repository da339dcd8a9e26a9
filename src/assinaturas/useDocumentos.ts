import { onde } from '@nuvem/cliente/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'

const DIAS_LISTADOS = 90

export const inicioDaLista = (): Dia => somarDias(hoje(), -DIAS_LISTADOS)

/** Todos, menos os espelhos que já acabaram e não mudam desde esse dia: são milhares por mês. */
export const useDocumentos = (desde: Dia = inicioDaLista()) =>
  useCollection('assinaturas', onde('listadoAte', '>=', desde))
