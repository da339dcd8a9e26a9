import { lerDocumento, onde } from '@nuvem/cliente/banco'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { todosNaData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import type { ParametrosDoDp } from '@/folha/parametros'
import { type Buscar, buscasDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { escopoDoHistorico, historicoDaEscalaNoPeriodo, historicoDaPessoa } from '../conferir/historicoDaEscala'
import { type AlvoDoPapel, peloId } from './dadosDosPapeis'

export const buscar: Buscar = ({ colecao, filtros }) => lerUmaVez(colecao, ...filtros.map(filtro => onde(...filtro)))

/** Dos turnos, só os dos postos do papel e os de quem passou por eles. */
export async function lerDadosDosPapeis({ tipo, alvoId }: AlvoDoPapel, periodo: Periodo, colecaoDasPessoas: string) {
  const { de, ate } = periodo
  const [postosDeHoje, escalas, funcionarios, clientes, contratos, empresas, parametros] = await Promise.all([
    lerUmaVez('postos'),
    lerUmaVez('escalas'),
    lerUmaVez<Funcionario>(colecaoDasPessoas),
    lerUmaVez('clientes'),
    lerUmaVez('contratos'),
    lerUmaVez('empresas'),
    lerDocumento(docDoAmbiente('config', 'dp')),
  ])
  // O papel de um mês que passou é do cliente de que o posto era nele.
  const postos = todosNaData(postosDeHoje, ate).toSorted((a, b) => compararTexto(a.nome, b.nome))
  const pessoa = tipo === 'prestador' ? alvoId : tipo === 'pessoa' ? peloId(escalas, alvoId)?.funcionarioId : undefined
  const postoIds = tipo === 'cliente' ? postos.filter(p => p.clienteId === alvoId).map(({ id }) => id) : [alvoId]
  const buscas = buscasDoPonto(periodo, pessoa)
  const [historico, ferias, ajustes] = await Promise.all([
    pessoa
      ? historicoDaPessoa(pessoa, de, ate)
      : historicoDaEscalaNoPeriodo(de, ate, movimentos => escopoDoHistorico({ postoIds, escalas, movimentos })),
    buscar<Ferias>(buscas.ferias),
    buscar<AjusteDeFrequencia>(buscas.ajustes),
  ])
  return {
    deISO: de,
    ateISO: ate,
    noturno: parametros.data<Partial<ParametrosDoDp>>()?.noturno,
    ...historico,
    ferias,
    ajustes,
    postos,
    escalas,
    funcionarios,
    clientes,
    contratos,
    empresas,
  }
}
