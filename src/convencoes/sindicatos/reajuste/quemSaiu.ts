import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { contratoNaData, type MudancaLida, mudancasDoCampo, valeDesde } from '@/folha/contrato/vigenciaContratual'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { calculadoraDoReajuste } from './linhasDoReajuste'

export interface DiferencaDeQuemSaiu {
  id: string
  nome: string
  saiuEm: Dia
  /** Por mês de trabalho na vigência. */
  diferencaCentavos: number
  /** O último dia com o salário a reajustar, quando ele mudou antes da saída. */
  ate?: Dia
}

const desde = (mudanca: MudancaLida): Dia => valeDesde(mudanca, 'salarioCentavos')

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
      const mudancas = mudancasDoCampo(ficha, 'salarioCentavos').filter(mudanca => desde(mudanca) >= versao.vigenteDe)
      const [mudou] = mudancas
      if (mudancas.some(({ motivo }) => motivo === 'dissidio') || (mudou && desde(mudou) === versao.vigenteDe))
        return []
      const lotacao = lotacaoNoPeriodo(lotacoes.get(id) ?? [], ficha, { de: saiuEm, ate: saiuEm })
      const naSaida = { ...cadastros, hoje: saiuEm, lotacoes: new Map(lotacao && [[id, lotacao]]) }
      const noInicio = mudou ? contratoNaData(ficha, versao.vigenteDe) : ficha
      const linha = calculadoraDoReajuste(naSaida, instrumento, versao)(noInicio)
      if (linha?.situacao !== 'entra') return []
      const diferencaCentavos = linha.novoCentavos - linha.atualCentavos
      return { id, nome, saiuEm, diferencaCentavos, ...(mudou && { ate: somarDias(desde(mudou), -1) }) }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
