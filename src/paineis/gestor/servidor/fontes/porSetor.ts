/*
 * Ties each sector to the sources looked at for it; a sector added to `SetorDoGestor` without an
 * entry here does not compile.
 */
import type { SetorDoGestor } from '../../setores'
import type { Fonte } from '../achados'
import { fontesDoComercial } from './comercial'
import { checkupDoFinanceiro } from './financeiro'
import { fontesDasOperacoes } from './operacoes'
import { prazosDoDp } from './prazosDoDp'

export const FONTES: Readonly<Record<SetorDoGestor, readonly Fonte[]>> = {
  financeiro: [checkupDoFinanceiro],
  dp: [prazosDoDp],
  operacoes: fontesDasOperacoes,
  comercial: fontesDoComercial,
}
