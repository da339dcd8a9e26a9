/*
 * Measures how the 13th salary computation grows with the data, from the stored records to the
 * lines to close. The legal base and vacations are prepared outside the returned function.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import { baseComPublicadas } from '@/data/base/fonte'
import type { Ferias } from '../tipos'
import { decimoDoAcervo } from './decimoDoAcervo'
import { itensDoDecimo, linhasAFechar } from './itensDoDecimo'

const ANO = Number(DIA_DAS_MEDIDAS.slice(0, 4))

export const medir: Medir = () =>
  medirCrescimento('o 13º, das batidas às linhas a fechar', acervo => {
    const baseLegal = baseComPublicadas([])
    const doAno = { ano: ANO, fechamentos: [], ferias: acervo<Ferias>('ferias') }
    return () => {
      // The items are computed once for everybody, then the lines are drawn for each company.
      const itens = itensDoDecimo(decimoDoAcervo(acervo, ANO, DIA_DAS_MEDIDAS, baseLegal), doAno, baseLegal)
      return acervo('empresas').map(({ id }) =>
        linhasAFechar(itens, { ...doAno, parcela: 'anual', empresaId: id }, baseLegal),
      )
    }
  })
