/*
 * Turns raw allocations into rows ready to show, sort, search and filter. linhasDeEscala builds
 * one row per allocation, joining it with the person, post and client from the cadastros and
 * working out its state on the day. The search, the filters and the day's summary then read those
 * rows without going back to the registers. The reference day comes in as a parameter, so the rows
 * and the filter applied to them must receive the same day to agree.
 */
import { estaAtivaEm, SITUACAO_AFASTADO, SITUACAO_FERIAS, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import { type Dia, mesAnterior, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto, palavras, paraComparar } from '@/data/texto/basico'
import { diasSeguidos } from '../agenda/quadro'
import {
  escalaSemRegra,
  faltamFolgasDeclaradas,
  folgaPelaEscala,
  type JornadaComExcecoes,
  tipoDeDistribuicao,
} from '../jornada/escala'
import { escalaZeradaNoPeriodo, periodoNaData } from '../jornada/escalaZerada'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { turnosDe12Horas } from '../jornada/turnosDe12Horas'
import type { DiasSemServico, Lotacao } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { diasSemExpediente } from '../valendo/lotacoesValendo'
import type { Cadastros } from './cadastros'

const A_VISTA = 7

export const proximosSeteDias = (lotacao: JornadaComExcecoes, hoje: Dia): { dataISO: Dia; trabalha: boolean }[] =>
  diasSeguidos(hoje, A_VISTA).map(dataISO => ({ dataISO, trabalha: !folgaPelaEscala(dataISO, lotacao) }))

/**
 * 'sim' and 'nao' ask about today; the other choices ask about a whole month, and whatever is not
 * 'mes-anterior' falls to the current one. With hoje at 2027-03-20, 'mes-anterior' tests
 * 2027-02-01 to 2027-02-28.
 */
export function filtroDeZerada(periodos: Lotacao['escalaZerada'], escolha: string, hoje: Dia): boolean {
  if (escolha === 'sim' || escolha === 'nao') return !!periodoNaData(periodos, hoje) === (escolha === 'sim')
  const mes = escolha === 'mes-anterior' ? mesAnterior(hoje.slice(0, 7)) : hoje.slice(0, 7)
  return escalaZeradaNoPeriodo(periodos, `${mes}-01`, ultimoDiaDoMes(mes))
}

/** Por que a lotação precisa de conferência. */
export type Pendencia = 'sem-dia-base' | 'sem-folga' | 'dia-inteiro'

/**
 * The first match wins, so an allocation with two problems shows one. When turnosDe12Horas finds
 * nothing, its null goes through the && and becomes the result.
 */
function pendenciaDe(lotacao: Lotacao): Pendencia | null {
  if (faltamFolgasDeclaradas(lotacao)) return 'sem-folga'
  if (tipoDeDistribuicao(lotacao.tipoJornada) === 'plantao' && escalaSemRegra(lotacao)) return 'sem-dia-base'
  return turnosDe12Horas(lotacao) && 'dia-inteiro'
}

export interface LinhaDeEscala {
  lotacao: Lotacao
  /** Os feriados dos próximos sete dias em que folga, e os dias em que o posto não abre. */
  semServico: DiasSemServico[]
  /** Vazio quando a ficha não existe mais. */
  nome: string
  cargo: string
  matricula: string
  posto: string
  clienteId: string
  cliente: string
  /** As palavras em que a busca procura, cada uma depois de um espaço. */
  procuravel: string
  ativa: boolean
  pendencia: Pendencia | null
  /** Nulo para a encerrada e para quem já saiu da empresa. */
  hoje: 'trabalha' | 'folga' | 'afastado' | null
  /** A ficha diz afastado, e a escala continua cobrando. */
  faltaZerar: boolean
}

function linhaDe(
  lotacao: Lotacao,
  { pessoaDe, contextoDe }: Cadastros,
  semana: Periodo,
  expedientes: Expedientes,
): LinhaDeEscala {
  const dia = semana.de
  const pessoa = pessoaDe(lotacao.funcionarioId)
  const { postoNome, clienteId, clienteNome } = contextoDe(lotacao.postoId)
  const cargo = pessoa?.cargo || 'Sem cargo'
  const matricula = pessoa?.matricula ?? ''
  const cliente = clienteNome ?? ''
  // An allocation with no post is the technical reserve; one whose post id yields no name goes
  // through seNaoVeio, so the two are not confused.
  const posto = postoNome || (lotacao.postoId ? seNaoVeio('postos', 'Posto removido') : 'Reserva técnica')
  const ativa = lotacaoEmVigor(lotacao)
  const situacao = pessoa && situacaoNaData(pessoa, dia)
  const zerada = !!periodoNaData(lotacao.escalaZerada, dia)
  const afastado = zerada || situacao === SITUACAO_AFASTADO || situacao === SITUACAO_FERIAS
  // An ended allocation, a missing record or a person not active on the day leaves hoje null,
  // which keeps the row out of resumoDoDia.
  const conta = ativa && !!pessoa && estaAtivaEm(pessoa, dia)
  const semServico = diasSemExpediente(lotacao, lotacao.postoId, semana, expedientes)
  // Kept as a function so the rule is consulted just for a row that counts and is not away. The
  // semServico computed above replaces the allocation's own.
  const folga = () => folgaPelaEscala(dia, { ...lotacao, semServico })
  return {
    lotacao,
    semServico,
    cargo,
    matricula,
    posto,
    cliente,
    ativa,
    nome: pessoa?.nome ?? '',
    clienteId: clienteId ?? '',
    procuravel: ` ${paraComparar([pessoa?.nome, cargo, matricula, posto, cliente, lotacao.tipoJornada].join(' '))}`,
    pendencia: ativa ? pendenciaDe(lotacao) : null,
    hoje: conta ? (afastado ? 'afastado' : folga() ? 'folga' : 'trabalha') : null,
    faltaZerar: ativa && situacao === SITUACAO_AFASTADO && !zerada,
  }
}

/** As ativas primeiro, por nome. */
export const linhasDeEscala = (
  lotacoes: readonly Lotacao[],
  cadastros: Cadastros,
  hoje: Dia,
  expedientes: Expedientes,
): LinhaDeEscala[] => {
  // Both ends are included, hence the minus one: from 2026-12-31 the seventh day is 2027-01-06.
  const semana = { de: hoje, ate: somarDias(hoje, A_VISTA - 1) }
  return lotacoes
    .map(lotacao => linhaDe(lotacao, cadastros, semana, expedientes))
    .sort((a, b) => Number(b.ativa) - Number(a.ativa) || compararTexto(a.nome, b.nome))
}

export const pessoasDasLinhas = (linhas: readonly LinhaDeEscala[]): string[] => [
  ...new Set(linhas.map(({ lotacao }) => lotacao.funcionarioId)),
]

export function resumoDoDia(linhas: readonly LinhaDeEscala[]): string {
  const contadas = linhas.filter(({ hoje }) => hoje)
  const pessoas = (...estados: LinhaDeEscala['hoje'][]) =>
    pessoasDasLinhas(contadas.filter(({ hoje }) => estados.includes(hoje))).length
  const postos = new Set(contadas.flatMap(({ lotacao }) => lotacao.postoId || [])).size
  // Quem trabalha num posto e folga noutro, trabalha.
  const [todas, trabalham, presentes] = [
    pessoasDasLinhas(contadas).length,
    pessoas('trabalha'),
    pessoas('trabalha', 'folga'),
  ]
  // Whoever has a row at work or off is present, so away means away in every counted row. With one
  // person working at one post and off at another, a second off and a third away, the totals are
  // 3, 1 and 2, giving 1 off and 1 away.
  const afastados = todas - presentes
  const partes = [
    `${todas} pessoas em ${postos} posto${postos === 1 ? '' : 's'}`,
    `${trabalham} trabalham hoje`,
    `${presentes - trabalham} folgam`,
    afastados && `${afastados} afastado${afastados === 1 ? '' : 's'}`,
  ]
  // A zero count of people away is falsy and drops out; the other parts are text even at zero and
  // stay.
  return partes.filter(Boolean).join(' · ')
}

/** Pelo começo das palavras, sem mudar a ordem da lista. */
export function buscarEscalas(linhas: readonly LinhaDeEscala[], busca: string): LinhaDeEscala[] {
  // The space in front pins the match to the start of a word in procuravel: 'quin' finds
  // 'quintela' and 'tela' does not. With no words, every() accepts any row and the full list
  // returns.
  const comecos = palavras(busca).map(palavra => ` ${palavra}`)
  return linhas.filter(({ procuravel }) => comecos.every(comeco => procuravel.includes(comeco)))
}

export interface FiltroDeEscalas {
  postoId: string
  clienteId: string
  jornada: string
  situacao: '' | 'ativas' | 'encerradas'
  zerada: string
  conferencia: '' | 'todas' | Pendencia
}

export const SEM_FILTRO: FiltroDeEscalas = {
  postoId: '',
  clienteId: '',
  jornada: '',
  situacao: '',
  zerada: '',
  conferencia: '',
}

/**
 * An empty field sets no condition, so SEM_FILTRO lets the whole list through; the filled ones
 * must hold together.
 */
export function filtrarEscalas(linhas: readonly LinhaDeEscala[], filtro: FiltroDeEscalas, hoje: Dia): LinhaDeEscala[] {
  const { postoId, clienteId, jornada, situacao, zerada, conferencia } = filtro
  return linhas.filter(
    ({ lotacao, ativa, pendencia, ...linha }) =>
      (!postoId || lotacao.postoId === postoId) &&
      (!clienteId || linha.clienteId === clienteId) &&
      (!jornada || lotacao.tipoJornada === jornada) &&
      (!situacao || ativa === (situacao === 'ativas')) &&
      (!zerada || filtroDeZerada(lotacao.escalaZerada, zerada, hoje)) &&
      (!conferencia || (conferencia === 'todas' ? !!pendencia : pendencia === conferencia)),
  )
}
