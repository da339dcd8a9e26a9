/*
 * Reads three collections for a set of months (payroll entries, headers of complementary payrolls
 * and the rows of those payrolls) and joins them into one object. The result stays null until the
 * three reads end without error and the number of rows matches what the headers declare. The error
 * goes back beside it, so that a caller can tell waiting from failing.
 */
import { onde } from '@nuvem/cliente/banco'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { comAsLinhas } from '../calculo/registrosDaFolha'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { Acertos } from './acertos'
import { COMPLEMENTAR_COM_LINHAS } from './folhaComplementar'
import type { CabecalhoDaComplementar, LinhaDaComplementar } from './tipos'

type Guardada = LinhaGuardada<LinhaDaComplementar> & { id: string }

/** Nulos enquanto falta alguma leitura: sem eles, o que já foi pago pareceria por pagar. */
export function useAcertos(meses: readonly Mes[]): { acertos: Acertos | null; erro: Error | null } {
  const de = (colecao: string) => (meses.length ? colecao : semColecao)
  // With no months the filter still gets a list of one element, not an empty one, while the
  // collection is swapped for semColecao.
  const nosMeses = (campo: string) => onde(campo, 'in', meses.length ? [...meses] : [''])
  const lancamentos = useColecaoConferida<LancamentoDaPrevia>(de('lancamentos_previa'), nosMeses('referencia'))
  const cabecalhos = useColecaoConferida<CabecalhoDaComplementar>(
    de(COMPLEMENTAR_COM_LINHAS.colecao),
    nosMeses('competencia'),
  )
  const linhas = useColecaoConferida<Guardada>(de(COMPLEMENTAR_COM_LINHAS.linhas), nosMeses('competencia'))
  const erro = lancamentos.erro ?? cabecalhos.erro ?? linhas.erro
  // Headers and rows come from separate reads, so one may be ahead of the other. Headers declaring
  // 3 and 2 rows ask for 5; with 4 read, the result is still null. A header without
  // linhasGuardadas adds zero.
  const esperadas = cabecalhos.data.reduce((soma, { linhasGuardadas }) => soma + (linhasGuardadas?.total ?? 0), 0)
  const pronto =
    !erro && !lancamentos.carregando && !cabecalhos.carregando && !linhas.carregando && linhas.data.length === esperadas
  const acertos = useMemo(
    () =>
      pronto ? { lancamentos: lancamentos.data, complementares: comAsLinhas(cabecalhos.data, linhas.data) } : null,
    [pronto, lancamentos.data, cabecalhos.data, linhas.data],
  )
  return { acertos, erro }
}
