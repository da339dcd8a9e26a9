import type { Ausencia } from '@/afastamentos/ausenciasPorDia'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { ehMes } from '@/data/calendario/dias'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { noContratoDoMes } from '@/folha/contrato/noContratoDoMes'
import type { AjusteDeFrequencia, Batida } from '../tipos'
import { apurarTurnosDoMes, type OpcoesDaApuracao, turnosDaCompetencia } from './apurarMes'
import type { PessoaApurada, PessoaNaoApurada } from './faltas'
import { ajustesPorDia, type ContextoDaFrequencia, periodosDeFeriasDe } from './frequenciaDaPessoa'
import { jornadaParaFrequencia, type PessoaDaFrequencia, type Tolerancias } from './jornada'
import type { MemoriaPorPessoa } from './memoriaPorPessoa'
import { type Registros, separados } from './registrosDoPonto'

type Pessoa = PessoaDaFrequencia & Pick<Funcionario, 'nome' | 'vinculo' | 'tipoJornada'>
type Linha = PessoaApurada | PessoaNaoApurada | null

export interface PedidoDasFaltas<P extends Pessoa = Pessoa> extends Pick<OpcoesDaApuracao, 'feriadosExtras'> {
  competencia: string
  funcionarios: readonly P[]
  escalas: Registros<Lotacao>
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ajustes: Registros<AjusteDeFrequencia>
  /** Sem elas, cada dia de trabalho de umas férias seria uma falta. */
  ferias?: Registros<Ferias>
  tolerancias?: Tolerancias
  calendarios?: ContextoDaFrequencia['calendarios']
  aceitar?: (pessoa: P, lotacao: Lotacao) => boolean
  lotacaoDe?: (lotacao: Lotacao) => Partial<PostoDaPessoa>
  agora?: Date
  /** De quem chama de novo a cada batida, com o mesmo `agora`: só se apura outra vez quem mudou. */
  memoria?: MemoriaPorPessoa<PessoaApurada | PessoaNaoApurada>
}

export interface FaltasDoMes {
  pessoas: PessoaApurada[]
  naoApurados: PessoaNaoApurada[]
}

const SEM_ESCALA = 'a lotação não diz a escala — nenhum dia é cobrado como jornada'
const NADA: readonly never[] = []

/** Dá a linha de cada pessoa; nula para quem não se julga. */
export function montadorDeLinhas<P extends Pessoa>(pedido: PedidoDasFaltas<P>): (pessoa: P) => Linha {
  const { competencia, tolerancias, feriadosExtras, calendarios, aceitar, lotacaoDe, memoria } = pedido
  if (!ehMes(competencia)) return () => null
  const { agora = new Date() } = pedido
  const [ano, mes] = competencia.split('-').map(Number) as [number, number]
  const de = <T extends { funcionarioId: string }>(registros: Registros<T> = NADA) => {
    const porId = separados(registros)
    return ({ id }: P) => porId.get(id) ?? NADA
  }
  const escalas = de(pedido.escalas)
  const pontos = de(pedido.pontos)
  const ocorrencias = de(pedido.ocorrencias)
  const ajustes = de(pedido.ajustes)
  const ferias = de(pedido.ferias)

  function apurar(daFicha: P, ativa: Lotacao): NonNullable<Linha> {
    const pessoa = noContratoDoMes(daFicha, competencia)
    const encerradas = escalas(pessoa).filter(({ status }) => status === 'Inativo')
    const lotacao = lotacaoDoMes([ativa, ...encerradas], pessoa, competencia) ?? ativa
    const quem = { funcionarioId: pessoa.id, funcionarioNome: pessoa.nome }
    if (!lotacao.tipoJornada?.trim()) return { ...quem, motivo: SEM_ESCALA }
    const jornada = jornadaParaFrequencia(lotacao, pessoa)
    const opcoes: OpcoesDaApuracao = {
      ...tolerancias,
      almocoAutomatico: pessoa.almocoAutomatico,
      almocoAutomaticoMin: pessoa.almocoAutomaticoMin,
      feriadosExtras,
      calendario: calendarios?.doPosto(lotacao.postoId),
      ferias: periodosDeFeriasDe(ferias(pessoa)),
    }
    const batidos = turnosDaCompetencia(pontos(pessoa), competencia, jornada)
    const lancadas = ajustesPorDia(ajustes(pessoa))
    const freq = apurarTurnosDoMes(batidos, ocorrencias(pessoa), ano, mes, jornada, opcoes, lancadas, undefined, agora)
    return freq.apuravel ? { ...quem, dias: freq.dias } : { ...quem, motivo: freq.motivoNaoApuravel ?? '' }
  }

  const deTodos = [competencia, +agora, JSON.stringify([tolerancias, feriadosExtras]), calendarios]
  return pessoa => {
    const lotacao = escalas(pessoa).find(({ status }) => status === 'Ativo')
    if (!lotacao || ehFreelancer(pessoa) || ehFreelancer({ tipoJornada: lotacao.tipoJornada })) return null
    if (aceitar && !aceitar(pessoa, lotacao)) return null
    const entradas = [deTodos, pessoa, [escalas, pontos, ocorrencias, ajustes, ferias].map(dela => dela(pessoa))]
    const linha = memoria?.(pessoa.id, entradas, () => apurar(pessoa, lotacao)) ?? apurar(pessoa, lotacao)
    return lotacaoDe && 'dias' in linha ? { ...linha, ...lotacaoDe(lotacao) } : linha
  }
}

const separar = (linhas: readonly Linha[]): FaltasDoMes => ({
  pessoas: linhas.filter(linha => linha !== null && 'dias' in linha),
  naoApurados: linhas.filter(linha => linha !== null && 'motivo' in linha),
})

export const apurarFaltasDoMes = <P extends Pessoa>(pedido: PedidoDasFaltas<P>): FaltasDoMes =>
  separar(pedido.funcionarios.map(montadorDeLinhas(pedido)))
