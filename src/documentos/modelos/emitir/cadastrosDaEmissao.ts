import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'

export interface Cadastros {
  empresas: readonly Empresa[]
  colaboradores: readonly Funcionario[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
}

/** Prontos para se achar um de cada vez: quem emite para milhares de pessoas não procura cada uma nas listas. */
export const prepararCadastros = (cadastros: Cadastros) => ({
  ...cadastros,
  empresa: mapaPorId(cadastros.empresas),
  colaborador: mapaPorId(cadastros.colaboradores),
  posto: mapaPorId(cadastros.postos),
  cliente: mapaPorId(cadastros.clientes),
  contrato: mapaPorId(cadastros.contratos),
  postosDoContrato: agruparPor(cadastros.postos.filter(postoAtivo), ({ contratoId }) => contratoId ?? ''),
  lotacoes: lotacaoPrincipalDasPessoas(cadastros),
})

export type CadastrosDaEmissao = ReturnType<typeof prepararCadastros>
