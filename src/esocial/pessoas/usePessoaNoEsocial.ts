/*
 * Brings together what the screens about one person need from eSocial: the company, its
 * environment, who sends the events and the events themselves. Events are fetched by person, then
 * narrowed to the establishments of the current employer, with the full set still available. A
 * second hook reads the month closings of a whole employer.
 */
import { onde } from '@nuvem/cliente/banco'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Funcionario } from '@/cadastro/tipos'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { quemEnviaOEsocial } from '../empregador/convivencia'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { doEmpregador, type EventoDaPessoa } from './vinculo'

export function usePessoaNoEsocial(ficha: Funcionario) {
  const { id, empresaId } = ficha
  const empresa = useDoc('empresas', empresaId)
  const empresas = useCollection('empresas')
  const config = useDoc<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config, empresaId)
  const todos = useCollection<EventoDaPessoa>(COLECOES_DO_ESOCIAL.eventos, onde('referencia.funcionarioId', '==', id))
  // eventos is narrowed in memory from the same read as deTodasAsEmpresas; events with no
  // empresaId are kept in both.
  return {
    ficha,
    empresa: empresa.data,
    ambiente: ambienteDoEsocial(config.data),
    convivencia: quemEnviaOEsocial(empresa.data?.esocial).quem === 'anterior',
    eventos: doEmpregador(todos.data, idsDoEmpregador(empresas.data, empresaId)),
    /** Também os das empresas por onde a pessoa passou. */
    deTodasAsEmpresas: todos.data,
    ...juntarLeituras(empresa, empresas, config, todos),
  }
}

export interface PropsDaPessoa {
  /**
   * Derived from the hook, so a field added to its result reaches these props too.
   */
  pessoa: ReturnType<typeof usePessoaNoEsocial>
}

/** De qualquer estabelecimento: um mês fecha-se para o CNPJ inteiro. */
export function useFechamentos(empresaId = '') {
  const empresas = useCollection('empresas')
  const eventos = useCollection<EventoDaPessoa>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('empresaId', 'in', idsDoEmpregador(empresas.data, empresaId)),
    onde('codigo', 'in', ['S-1298', 'S-1299']),
  )
  // The combined state is spread last so that it replaces the events' own: the filter depends on
  // the companies, and their loading counts as well.
  return { ...eventos, ...juntarLeituras(empresas, eventos) }
}
