/*
 * Gathers what the vacation pay averages need: clock records, daily payments, post risks, payroll
 * entries, contracts, convention allowances and the server's answer on absences. The result is all
 * or nothing: trabalho appears only after every read has finished without error and the server
 * says nothing lies out of the user's reach. Hooks must run in the same order on each render, so
 * for vacations not awaiting payment the reads are switched off with a null period, semColecao or
 * an empty list of people, instead of returning early.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useReguaSindical } from '@/beneficios/useReguaSindical'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { Funcionario } from '@/cadastro/tipos'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { comOCadastroDoDia } from '@/convencoes/regua/comOCadastroDoDia'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { algumaSemHorario } from '@/escalas/jornada/horarioDoPosto'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import { useDiarias, useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import type { Ferias } from '../tipos'
import { periodoDaMedia, type TrabalhoDoAquisitivo } from './mediaDasFerias'
import { useOQueContaNasFerias } from './useOQueContaNasFerias'

const SEM_INTERNET = 'Sem internet não dá para saber em que meses a pessoa esteve afastada.'

export interface QuemSaiDeFerias {
  pessoa: Funcionario
  /** Todas, com as encerradas. */
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  parametros: ParametrosDoDp
}

/** O noturno e a hora extra que a folha pagaria à pessoa no dia, quando a convenção dela manda mais que os parâmetros. */
function useAdicionaisDaConvencao(quem: QuemSaiDeFerias, lotacao: Lotacao | undefined, dia: string) {
  const { pessoa, postos, parametros } = quem
  const { regua: deHoje, chave, ...cadastro } = useReguaSindical(parametros)
  // Both the rule and the parameters go through the day's version, so a vacation starting on
  // another date is not computed with today's values.
  const { config, regua } = comOCadastroDoDia({ config: parametros, regua: deHoje }, dia)
  const { convencoes, ...biblioteca } = useConvencoes()
  // Without chave, neither a failure nor a pending load of the two readings is reported, so they
  // cannot hold the receipt back.
  const falha = chave && (cadastro.erro ?? biblioteca.erro)
  // The competence is the month of the day asked for: 2026-10-19 gives 2026-10.
  const adicionaisDe = adicionaisPelaRegua({
    regua,
    config,
    convencoes,
    competencia: dia.slice(0, 7),
    postosById: mapaPorId(postos),
    base: baseDosAdicionais(config),
  })
  const tipoJornada = lotacao && jornadaNaData(lotacao, dia).tipoJornada
  return {
    adicionais: adicionaisDe?.(fichaNaData(pessoa, dia), lotacao?.postoId, tipoJornada),
    carregando: chave && (cadastro.carregando || biblioteca.carregando),
    erro: falha ? new Error(falha) : null,
  }
}

/** Só se lê para férias por pagar, e só vem inteiro: com meia leitura, ou sem o que esta pessoa não vê, o recibo sairia menor. */
export function useTrabalhoDoAquisitivo(
  ferias: Ferias,
  quem: QuemSaiDeFerias,
): { trabalho?: TrabalhoDoAquisitivo; foraDoAlcance?: boolean; erro: Error | null } {
  const { pessoa, lotacoes, postos, parametros } = quem
  // The switch for the costly reads below: any status other than Programada turns them off.
  const porPagar = ferias.status === 'Programada'
  const periodo = porPagar ? periodoDaMedia(ferias) : null
  // The same day at both ends asks for the assignment in force as the vacation begins, which also
  // sets the risk and the convention allowances.
  const aoSair = lotacaoNoPeriodo(lotacoes, pessoa, { de: ferias.inicio, ate: ferias.inicio })
  const ponto = useRegistrosDoPonto(periodo, ferias.funcionarioId)
  const { diarias, ...dasDiarias } = useDiarias(periodo, ferias.funcionarioId)
  // Puts the posts of the departure assignment and of the whole history together without repeats.
  // The empty array drops a missing assignment or post: p1 on leaving plus p1, p2 and none in the
  // history gives p1 and p2.
  const ids = [...new Set([aoSair, ...lotacoes].flatMap(lotacao => lotacao?.postoId || []))]
  // With no ids the collection is not read at all, so the "in" filter never runs on an empty list.
  const riscos = useCollection(porPagar && ids.length ? 'postos_risco' : semColecao, onde(CAMPO_ID, 'in', ids))
  const lancamentos = useCollection(
    porPagar ? 'lancamentos_previa' : semColecao,
    onde('funcionarioId', '==', ferias.funcionarioId),
  )
  const { inicio, aquisitivoDe, aquisitivoAte } = ferias
  // These ids become part of the key of the server question, so an assignment or entry appearing
  // or vanishing makes it ask again.
  const aVista = [...lotacoes, ...lancamentos.data]
  const oQueConta = useOQueContaNasFerias(porPagar ? [pessoa.id] : [], { inicio, aquisitivoDe, aquisitivoAte }, aVista)
  const foraDoAlcance = oQueConta.foraDoAlcance(pessoa.id)
  const baseLegal = useFonteDaBase()
  // Contracts are fetched only if some assignment has no schedule of its own.
  const contratos = useCollection(porPagar && algumaSemHorario(lotacoes) ? 'contratos' : semColecao)
  const { adicionais, ...convencao } = useAdicionaisDaConvencao(quem, aoSair, ferias.inicio)
  const colecoes = [dasDiarias, riscos, lancamentos, contratos]
  // Being offline must be turned into an error here: the hook reports it as still loading, and the
  // screen would otherwise wait with no explanation.
  const semAfastamentos = oQueConta.erro || (oQueConta.semRede && SEM_INTERNET)
  // The first failure wins, starting with the absences. The convention hook runs for paid
  // vacations too, so its error is ignored for them.
  const erro =
    (semAfastamentos ? new Error(semAfastamentos) : null) ??
    ponto.erro ??
    colecoes.find(leitura => leitura.erro)?.erro ??
    (porPagar ? convencao.erro : null)
  // An undefined foraDoAlcance means the server has not yet answered for the records now in view,
  // and an older answer does not count; false is an answer and lets the work go on.
  const lendo =
    [...colecoes, convencao, oQueConta].some(({ carregando }) => carregando) ||
    (periodo && !ponto.registros) ||
    (porPagar && foraDoAlcance === undefined)
  // Loading leaves as a null erro with no trabalho, so callers must not read a null erro as ready.
  if (erro || lendo) return { erro }
  if (foraDoAlcance) return { erro, foraDoAlcance }
  // By now the reads are complete, so a person absent from the map simply has no records, and an
  // empty list is the true value.
  const batidas = ponto.registros?.pontos.get(ferias.funcionarioId) ?? []
  const dela = diarias.get(ferias.funcionarioId) ?? []
  const dosPostos = { riscos: mapaPorId(riscos.data), postos: mapaPorId(postos), config: parametros, baseLegal }
  const riscoDoPosto = leitorDoRisco(dosPostos, pessoa, lotacoes)(ferias.inicio, aoSair?.postoId)
  const trabalho = {
    batidas,
    lotacoes,
    postos,
    contratos: contratos.data,
    diarias: dela,
    riscoDoPosto,
    lancamentos: lancamentos.data,
    adicionais,
    semTrabalho: oQueConta.mesesSemTrabalho(pessoa.id),
  }
  return { erro, trabalho }
}
