import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Fatura } from '@/faturamento/tipos'
import type { Despesa } from '../../despesa'
import { mesesEmVolta } from './carimbos'
import type { ColecaoDoTitulo, Titulo } from './tipos'
import { JANELA_DE_DIAS } from './titulo'

type Periodo = { de?: Dia | null; ate?: Dia | null } | null | undefined

function useDeUmLado<T extends Titulo>(colecao: ColecaoDoTitulo, emAberto: string[], periodo: Periodo) {
  const { de, ate } = periodo ?? {}
  const [alvo, primeiro, ultimo] = de && ate ? [colecao, de, ate] : [semColecao, '2000-01-01', '2000-01-01']
  const abertos = useColecaoConferida<T>(alvo, onde('status', 'in', emAberto))
  const pagos = useColecaoConferida<T>(
    alvo,
    onde('dataPagamento', '>=', somarDias(primeiro, -JANELA_DE_DIAS)),
    onde('dataPagamento', '<=', somarDias(ultimo, JANELA_DE_DIAS)),
  )
  const carimbados = useColecaoConferida<T>(
    alvo,
    onde('mesesConciliados', 'array-contains-any', mesesEmVolta(primeiro, ultimo)),
  )
  const titulos = useMemo(
    () => [...mapaPorId([...abertos.data, ...pagos.data, ...carimbados.data]).values()],
    [abertos.data, pagos.data, carimbados.data],
  )
  return {
    titulos,
    ...juntarLeituras(abertos, pagos, carimbados),
  }
}

/** O que está em aberto, e o que se pagou ou conciliou em volta do período: o resto do passado não se lê. */
export function useTitulos(periodo: Periodo) {
  const aReceber = useDeUmLado<Fatura>('faturas', ['Prevista', 'Emitida'], periodo)
  const aPagar = useDeUmLado<Despesa>('despesas', ['Pendente'], periodo)
  const carregando = aReceber.carregando || aPagar.carregando
  const erro = aReceber.erro ?? aPagar.erro
  return useMemo(
    () => ({ faturas: aReceber.titulos, despesas: aPagar.titulos, carregando, erro }),
    [aReceber.titulos, aPagar.titulos, carregando, erro],
  )
}
