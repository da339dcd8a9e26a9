import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { calculadoraDoReajuste } from './linhasDoReajuste'

export interface DiferencaDeQuemSaiu {
  id: string
  nome: string
  saiuEm: Dia
  /** Por mês de trabalho na vigência. */
  diferencaCentavos: number
}

/** Quem trabalhou na vigência e saiu antes de o reajuste se registrar, com o que ele lhe daria no último dia. */
export function diferencasDeQuemSaiu(
  cadastros: Cadastros,
  lotacoes: ReadonlyMap<string, readonly Lotacao[]>,
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
): DiferencaDeQuemSaiu[] {
  const { pessoas, hoje } = cadastros
  return pessoas
    .flatMap(ficha => {
      const { id, nome, desligamentoEm: saiuEm = '' } = ficha
      if (saiuEm < versao.vigenteDe || saiuEm >= hoje || !naoEhFreelancer(ficha) || estaAtivaEm(ficha, hoje)) return []
      const lotacao = lotacaoNoPeriodo(lotacoes.get(id) ?? [], ficha, { de: saiuEm, ate: saiuEm })
      const naSaida = { ...cadastros, hoje: saiuEm, lotacoes: new Map(lotacao && [[id, lotacao]]) }
      const linha = calculadoraDoReajuste(naSaida, instrumento, versao)(ficha)
      if (linha?.situacao !== 'entra') return []
      return { id, nome, saiuEm, diferencaCentavos: linha.novoCentavos - linha.atualCentavos }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
