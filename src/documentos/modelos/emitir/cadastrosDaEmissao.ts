import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import type { Contrato } from '@/faturamento/tipos'

export interface Cadastros {
  empresas: readonly Empresa[]
  colaboradores: readonly Funcionario[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
}

/** O que ainda não começou é como vai começar. */
const contratoNoDia = (contrato: Contrato, dia: Dia): Contrato => {
  const { vigenciaInicio = '' } = contrato
  return contratoNoMes(contrato, vigenciaInicio > dia ? vigenciaInicio : dia)
}

/**
 * Como são no dia: um reajuste, ou a passagem a outro cliente, marcam-se antes. E prontos para se achar um de cada vez: quem emite
 * para milhares de pessoas não procura cada uma nas listas.
 */
export function prepararCadastros(guardados: Cadastros, dia: Dia) {
  const postos = todosNaData(guardados.postos, dia)
  const contratos = guardados.contratos.map(contrato => contratoNoDia(contrato, dia))
  const cadastros = { ...guardados, postos, contratos }
  // Os de um contrato que vai começar ainda estão no de agora.
  const porVir = guardados.postos.filter(({ contratoId }, i) => contratoId !== postos[i]!.contratoId)
  return {
    ...cadastros,
    dia,
    empresa: mapaPorId(cadastros.empresas),
    colaborador: mapaPorId(cadastros.colaboradores),
    posto: mapaPorId(postos),
    cliente: mapaPorId(cadastros.clientes),
    contrato: mapaPorId(contratos),
    postosDoContrato: agruparPor([...postos, ...porVir].filter(postoAtivo), ({ contratoId }) => contratoId ?? ''),
    lotacoes: lotacaoPrincipalDasPessoas(cadastros),
  }
}

export type CadastrosDaEmissao = ReturnType<typeof prepararCadastros>
