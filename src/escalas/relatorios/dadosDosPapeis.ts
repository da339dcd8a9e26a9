import { aindaNaoEntrou, dataDaSaida, type FichaNoQuadro } from '@/cadastro/situacaoDaPessoa'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { Contrato } from '@/faturamento/tipos'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { FeriadosDoAmbiente } from '../agenda/feriadosDosPostos'
import type { BatidasPorPessoa } from '../batidas/batidasReunidas'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { MovimentoDoPosto, Posto, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { turnosValendo } from '../valendo/turnosValendo'
import { type RegistrosDaPessoa, turnoValendo } from './diasDaPessoa'

export type PessoaDoPapel = Pick<Funcionario, 'id' | 'nome'> &
  Partial<FichaNoQuadro> &
  Partial<
    Pick<
      Funcionario,
      'cargo' | 'empresaId' | 'cnvNumero' | 'cnvValidade' | 'vinculo' | 'tipoJornada' | 'desligamentoEm'
    >
  >

/** O que de cada pessoa só se sabe quando chega a vez dela. */
type DaPessoa = 'noLugarDela' | 'batidas' | 'nomeDoPosto' | 'postoNoDia' | 'saida' | 'aindaNaoEntrou'

export interface DadosDosPapeisDaEscala extends Omit<RegistrosDaPessoa, DaPessoa> {
  postos: readonly Posto[]
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[]
  funcionarios: readonly PessoaDoPapel[]
  /** Sem o livro, valem as lotações de hoje. */
  movimentos?: readonly MovimentoDoPosto[]
  /** Só as de quem teve outra pessoa no seu lugar. */
  batidas?: BatidasPorPessoa
  marca: MarcaDoPapel
  /** Se um posto é das empresas que vê quem imprime; sem ela, vê todas. */
  conhece?: (posto: Posto) => boolean
}

export interface DadosDaMarca extends Pick<DadosDosPapeisDaEscala, 'postos' | 'escalas' | 'funcionarios'> {
  contratos: readonly Contrato[]
  empresas: readonly Empresa[]
  identidade: Partial<IdentidadeVisual>
}

interface Lidos extends Pick<DadosDosPapeisDaEscala, 'postos' | 'escalas' | 'turnos'> {
  funcionarios: readonly Funcionario[]
}

/** O que se leu, com os dias em que cada posto abre, e só com os turnos que ainda valem. */
export function juntarOQueVale<L extends Lidos>(lidos: L, config: FeriadosDoAmbiente) {
  const { postos, escalas: lotacoes, funcionarios: pessoas, turnos } = lidos
  const expedientes = expedientesDosPostos({ postos, config })
  return { ...lidos, expedientes, turnos: turnosValendo(turnos, { lotacoes, pessoas, expedientes }) }
}

/** "pessoa" aponta para a lotação; "prestador", que pode não ter nenhuma, para a ficha. */
export interface AlvoDoPapel {
  tipo: 'posto' | 'diarias' | 'cliente' | 'pessoa' | 'prestador'
  alvoId: string
}

export const SEM_NOME = 'nome não encontrado'

export const peloId = <T extends { id: string }>(registros: readonly T[], id: string | null | undefined) =>
  registros.find(registro => registro.id === id)

export const turnoDePrestador = (turno: Turno, pessoa: PessoaDoPapel | undefined): boolean =>
  ehFreelancer({ vinculo: turno.vinculo }) || ehFreelancer(pessoa)

/** Com o posto, ficam de fora os dias publicados nos outros de quem é lotado em vários: o papel deles é outro, e não são coberturas. */
export function registrosDaPessoa(
  dados: DadosDosPapeisDaEscala,
  funcionarioId: string,
  postoId?: string,
): RegistrosDaPessoa {
  const dela = <T extends { funcionarioId: string }>(registros: readonly T[] = []) =>
    registros.filter(registro => registro.funcionarioId === funcionarioId)
  const ficha = peloId(dados.funcionarios, funcionarioId)
  const escalas = dela(dados.escalas)
  const outros = postoId
    ? escalas.flatMap(lotacao => (lotacaoEmVigor(lotacao) && lotacao.postoId !== postoId ? lotacao.postoId : []))
    : []
  return {
    deISO: dados.deISO,
    ateISO: dados.ateISO,
    noturno: dados.noturno,
    expedientes: dados.expedientes,
    escalas,
    turnos: dela(dados.turnos).filter(turno => turno.origem === 'avulso' || !outros.includes(turno.postoId)),
    ferias: dela(dados.ferias),
    ocorrencias: dela(dados.ocorrencias),
    ajustes: dela(dados.ajustes),
    noLugarDela: dados.turnos.filter(turno => turno.cobre?.funcionarioId === funcionarioId && turnoValendo(turno)),
    batidas: dados.batidas?.get(funcionarioId),
    saida: dataDaSaida(ficha ?? {}),
    aindaNaoEntrou: dia => !!ficha && aindaNaoEntrou(ficha, dia),
    nomeDoPosto: new Map(dados.postos.map(({ id, nome }) => [id, nome])),
  }
}

export const turnoNoPeriodo = ({ data }: Turno, { deISO, ateISO }: DadosDosPapeisDaEscala): boolean =>
  data >= deISO && data <= ateISO
