/*
 * Requires both a listed role and the `editar` permission; a null actor is refused.
 */
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'

export const podeZerarEscalas = (quem: Ator | null): boolean =>
  !!quem && temPapel(quem, 'Admin', 'RH', 'Financeiro') && atorPode(quem, 'editar')
