/*
 * Gathers from the database what a paper about a post, client, person or provider needs for a
 * period, and hands it to juntarOQueVale. The reads go in waves because each depends on the one
 * before: whole collections first, which give the person and the posts; then history, holidays and
 * adjustments; and last the clock records of those whom the shifts show as covered. Posts and
 * contracts are taken as they stood on the period's last day, not as they are today.
 */
import { bancoDeDados, colecaoPorCaminho, lerConsulta, lerDocumento, onde } from '@nuvem/cliente/banco'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { ajustesNaData } from '@/cadastro/parametros/ajustesNaData'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { chaveLigada } from '@/convencoes/regua/chaves'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { comoRegistro } from '@/data/leituras/ganchos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerComValores, lerNaPagina, lerUmaVez } from '@/data/leituras/umaVez'
import { todosNaData, tudoOQueValeu } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import type { BatidasReunidas } from '@/ponto/tipos'
import { ausenciasDaFrequencia } from '../agenda/rotulosDeAusencia'
import { type BatidasPorPessoa, buscasDasBatidas, leitorDasBatidas } from '../batidas/batidasReunidas'
import { buscasDoPonto } from '../batidas/registrosDoPonto'
import {
  entreOsDias,
  escopoDoHistorico,
  historicoDaEscalaNoPeriodo,
  historicoDaPessoa,
} from '../conferir/historicoDaEscala'
import type { Lotacao, Turno } from '../tipos'
import { type AlvoDoPapel, juntarOQueVale, peloId } from './dadosDosPapeis'
import { noiteDaPessoa } from './noiteDaPessoa'

/**
 * Called only when the person's night depends on the conventions, so other papers are spared these
 * three reads.
 */
async function lerConvencoes() {
  const [sindicatos, instrumentos, biblioteca] = await Promise.all([
    lerUmaVez('sindicatos'),
    lerUmaVez('instrumentos'),
    lerConsulta(colecaoPorCaminho(bancoDeDados, 'convencoes')),
  ])
  return { regua: { sindicatos, instrumentos }, convencoes: biblioteca.docs.map(comoRegistro<ConvencaoDaBiblioteca>) }
}

/** Os de quem se pôs no lugar de uma pessoa, nos postos em que ela esteve. */
async function turnosNoLugarDe(pessoa: string, escalas: readonly Lotacao[], { de, ate }: Periodo): Promise<Turno[]> {
  const dela = escalas.filter(({ funcionarioId }) => funcionarioId === pessoa)
  const postoIds = new Set(dela.flatMap(lotacao => tudoOQueValeu(lotacao, 'postoId')))
  const nosPostos = await lerComValores('turnos', 'postoId', postoIds, ...entreOsDias(de, ate))
  return nosPostos.filter(({ cobre }) => cobre?.funcionarioId === pessoa)
}

/** De quem teve outra pessoa no seu lugar: só elas dizem se afinal veio. */
async function batidasDeQuemFoiCoberto(turnos: readonly Turno[], periodo: Periodo): Promise<BatidasPorPessoa> {
  // A cobre without funcionarioId, holding just a name, is dropped here. With nobody left, the
  // empty map is returned without querying.
  const quem = new Set(turnos.flatMap(({ cobre }) => cobre?.funcionarioId || []))
  if (!quem.size) return new Map()
  const lidas = await Promise.all(
    buscasDasBatidas(periodo).map(({ colecao, filtros }) =>
      lerComValores<BatidasReunidas>(colecao, 'funcionarioId', quem, ...filtros.map(filtro => onde(...filtro))),
    ),
  )
  return leitorDasBatidas(periodo)(lidas.flat())
}

/** Dos turnos, só os dos postos do papel e os de quem passou por eles. */
export async function lerDadosDosPapeis({ tipo, alvoId }: AlvoDoPapel, periodo: Periodo, colecaoDasPessoas: string) {
  const { de, ate } = periodo
  const [postosDeHoje, escalas, funcionarios, clientes, contratosDeHoje, empresas, doDp] = await Promise.all([
    lerUmaVez('postos'),
    lerUmaVez('escalas'),
    lerUmaVez<Funcionario>(colecaoDasPessoas),
    lerUmaVez('clientes'),
    lerUmaVez('contratos'),
    lerUmaVez('empresas'),
    lerDocumento(docDoAmbiente('config', 'dp')),
  ])
  // O papel de um mês que passou é do cliente de que o posto era nele, e sai em nome da empresa que então o servia.
  const contratos = todosNaData(contratosDeHoje, ate)
  const postos = todosNaData(postosDeHoje, ate).toSorted((a, b) => compararTexto(a.nome, b.nome))
  // For a person, alvoId is the id of a lotacao; for a provider, it is the person's own id. For
  // posts and clients pessoa stays undefined, which selects the history by post below.
  const lotacao = tipo === 'pessoa' ? peloId(escalas, alvoId) : undefined
  const pessoa = tipo === 'prestador' ? alvoId : lotacao?.funcionarioId
  const postoIds = tipo === 'cliente' ? postos.filter(p => p.clienteId === alvoId).map(({ id }) => id) : [alvoId]
  const buscas = buscasDoPonto(periodo, pessoa)
  const [historico, noLugarDela, ferias, ajustes] = await Promise.all([
    pessoa
      ? historicoDaPessoa(pessoa, de, ate)
      : historicoDaEscalaNoPeriodo(de, ate, movimentos => escopoDoHistorico({ postoIds, escalas, movimentos })),
    tipo === 'pessoa' && pessoa ? turnosNoLugarDe(pessoa, escalas, periodo) : [],
    lerNaPagina('ferias', ...buscas.ferias.filtros),
    lerNaPagina('frequencia_ajustes', ...buscas.ajustes.filtros),
  ])
  const turnos = [...historico.turnos, ...noLugarDela]
  // Stored settings win over the defaults field by field at the top level only: a stored noturno
  // replaces the default one whole.
  const parametros: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, ...doDp.data<Partial<ParametrosDoDp>>() }
  const ficha = peloId(funcionarios, pessoa)
  const mes = de.slice(0, 7)
  // The conventions decide only with a lotacao, a personal record and the switch on for the month
  // of the first day ('2026-12-01' gives '2026-12'). Otherwise the general settings of that day
  // apply. noiteDaPessoa receives today's posts because it dates them itself, at its own reference
  // day.
  const noturno =
    lotacao && ficha && chaveLigada(parametros, mes)
      ? noiteDaPessoa({ mes, pessoa: ficha, lotacao, postos: postosDeHoje, parametros, ...(await lerConvencoes()) })
      : ajustesNaData(parametros, de).noturno
  const lidos = {
    deISO: de,
    ateISO: ate,
    noturno,
    movimentos: historico.movimentos,
    turnos,
    batidas: await batidasDeQuemFoiCoberto(turnos, periodo),
    // A folga lançada no ponto sai como folga.
    ocorrencias: [
      ...historico.ocorrencias,
      ...ausenciasDaFrequencia(ajustes.filter(({ status }) => status !== 'folga')),
    ],
    ferias,
    ajustes,
    postos,
    escalas,
    funcionarios,
    clientes,
    contratos,
    empresas,
  }
  return juntarOQueVale(lidos, parametros)
}
