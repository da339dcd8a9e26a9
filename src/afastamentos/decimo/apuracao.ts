/*
 * Gathers, person by person, the inputs that the 13th salary calculation of one year needs, and
 * leaves the calculation itself to others. buscasDoDecimo describes the queries, and
 * apuradorDoDecimo indexes their results once and returns a function to be called for each ficha.
 * Company, post and rule tables are read as they stood on the reference day of December, while pay
 * is read on the person's last contract day in the year. Leaves must be worked out before the
 * average and the entrada, since both depend on them.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import { encargosDaEmpresa, fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import type { RegistrosDaFolha } from '@/folha/calculo/registrosDaFolha'
import { type ContratoNoAno, mesesSemAvoPorFaltas, periodoDaMediaDoDecimo, tempoDeCasaNoAno } from '@/folha/decimo/avos'
import type { EntradaDoDecimo } from '@/folha/decimo/calcularDecimo'
import { ehPensaoDoDecimo } from '@/folha/decimo/pensaoDoDecimo'
import { juntarLancamentos } from '@/folha/lancamentos/lancamentosDoMes'
import { pagoEmTermosSemEfeito, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { fichaDoIrrf } from '@/folha/tabelas/deducoesDaFicha'
import { abrirDiarias, buscaDasDiarias } from '@/ponto/frequencia/diariasReunidas'
import type { Batida } from '@/ponto/tipos'
import {
  buscasDosAfastados,
  frasesDoInssNoDecimo,
  leitorDosAfastados,
  type RegistrosDosAfastados,
} from './afastadaNoAno'
import { mediaDoDecimo } from './mediaDoDecimo'

type DaFolha =
  | 'config'
  | 'empresas'
  | 'funcionarios'
  | 'escalas'
  | 'diarias'
  | 'postos'
  | 'contratos'
  | 'riscos'
  | 'recorrentes'
  | 'lancamentos'
  | 'sindicatos'
  | 'instrumentos'
  | 'rescisoes'

/**
 * biblioteca is needed here but has no query in buscasDoDecimo, so the caller has to supply it.
 */
export type RegistrosDoDecimo = Pick<RegistrosDaFolha, DaFolha | 'biblioteca'> & RegistrosDosAfastados

/** De todos, ou só de algumas pessoas. */
export function buscasDoDecimo(ano: number, pessoas?: string[]): Record<DaFolha | keyof RegistrosDosAfastados, Busca> {
  const busca = (colecao: string, ...filtros: Filtro[]): Busca => ({ colecao, filtros })
  // The field is a parameter because the ficha is matched by its own id and the other records by
  // funcionarioId.
  const delas = (campo: string): Filtro[] => (pessoas ? [[campo, 'in', pessoas]] : [])
  // Only the filters of this search are used, joined below to the one on people.
  const doAnoInteiro = buscaDasDiarias({ de: `${ano}-01-01`, ate: `${ano}-12-31` })
  return {
    config: busca('config', [CAMPO_ID, '==', 'dp']),
    empresas: busca('empresas'),
    funcionarios: busca('funcionarios', ...delas(CAMPO_ID)),
    escalas: busca('escalas', ...delas('funcionarioId')),
    ...buscasDosAfastados(ano, pessoas),
    diarias: busca('diarias_do_mes', ...delas('funcionarioId'), ...doAnoInteiro.filtros),
    postos: busca('postos'),
    contratos: busca('contratos'),
    riscos: busca('postos_risco'),
    recorrentes: busca('lancamentos_previa', ...delas('funcionarioId'), ['recorrente', '==', true]),
    // A pensão do 13º desconta-se até janeiro.
    lancamentos: busca(
      'lancamentos_previa',
      ...delas('funcionarioId'),
      ['competencia', '>=', `${ano}-01`],
      ['competencia', '<=', `${ano + 1}-01`],
    ),
    sindicatos: busca('sindicatos'),
    instrumentos: busca('instrumentos'),
    // Também as canceladas: o 13º que já pagaram torna a sair neste.
    rescisoes: busca(
      'rescisoes',
      ...delas('funcionarioId'),
      ['situacao', 'in', ['confirmada', 'cancelada']],
      ['dtDeslig', '>=', `${ano}-01-01`],
      ['dtDeslig', '<=', `${ano}-12-31`],
    ),
  }
}

/** De quem foi readmitido, o 13º é do contrato em que o ano acabou; o de outro saiu no acerto dele. */
export const fichaNoAno = (ficha: Funcionario, ano: number): Funcionario => noContratoDoMes(ficha, `${ano}-12`)

/**
 * Both dates come from the contract in force at the end of the year, so that somebody readmitted
 * does not earn months from the earlier one. A missing admission becomes null, and the year is
 * then counted from January 1.
 */
function contratoDe(ficha: Funcionario, ano: number): ContratoNoAno {
  const noAno = fichaNoAno(ficha, ano)
  return { ano, admissao: noAno.admissao ?? null, desligamento: dataDaSaida(noAno) }
}

/** Estágio, PJ e diária não têm 13º; de quem saiu sem deixar o dia, não se sabe em que ano trabalhou. */
export const temDecimoNoAno = (ficha: Funcionario, ano: number): boolean =>
  ehEmpregado(fichaNoAno(ficha, ano)) &&
  !ficha.contratacaoCancelada &&
  (estaAtiva(ficha) || !!dataDaSaida(ficha)) &&
  !!tempoDeCasaNoAno(contratoDe(ficha, ano))

export interface ApuracaoDoDecimo {
  funcionarioId: string
  empresaId: string
  /** Sem os adiantamentos, que saem dos fechamentos e das férias. */
  entrada: EntradaDoDecimo
  /** O que os afastamentos pelo INSS mudam neste 13º. */
  noInss?: string
  /** O que dele já pagou um acerto que deixou de valer. */
  noTermo?: string
  /** Contam zero na média. */
  mesesSemPonto?: number
  /** A parte da remuneração de dezembro que são gratificações de todo mês. */
  gratificacaoCentavos?: number
  /**
   * Holds every warning in display order, including the sentences also given apart in noInss and
   * noTermo.
   */
  avisos: string[]
}

/**
 * Terms dated before the current admission belong to an earlier contract and are skipped: with
 * admission on 2024-05-02, a term of 2024-03-10 is left out and one of 2024-08-15 stays. Without
 * an admission date the comparison is with empty text, and all of them pass. The result is empty
 * when nothing was paid.
 */
const fraseDoQueOTermoPagou = (rescisoes: readonly Rescisao[], { admissao }: ContratoNoAno): string =>
  pagoEmTermosSemEfeito(rescisoes, 'decimo')
    .filter(({ dtDeslig }) => dtDeslig >= (admissao ?? ''))
    .map(
      ({ dtDeslig, valor }) =>
        `O termo de ${diaBr(dtDeslig)}, que deixou de valer, já pagou ${valor} de 13º: acerte com a pessoa o que ela não devolveu.`,
    )
    .join(' ')

const SEM_ADMISSAO = 'A ficha não tem o dia da admissão: os avos foram contados desde janeiro.'

/** O que a conta do 13º precisa de cada pessoa. Sem as batidas dela, a média dos variáveis só tem as horas lançadas à mão. */
export function apuradorDoDecimo(registros: RegistrosDoDecimo, ano: number, hoje: Dia, baseLegal: BaseParaCalculo) {
  const competencia = `${ano}-12`
  // Picks the version of each record in force on December's reference day, keeping the type of the
  // list.
  const emDezembro = <L extends readonly object[]>(lista: L): L => todosNaData(lista, diaDeReferencia(competencia))
  const { sindicatos, contratos, biblioteca: convencoes } = registros
  const empresas = emDezembro(registros.empresas)
  const instrumentos = emDezembro(registros.instrumentos)
  // The stored settings override the defaults field by field; with none stored, the defaults stand
  // alone.
  const config = cargosNaData({ ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }, diaDeReferencia(competencia))
  const escalas = porPessoa(registros.escalas)
  const diarias = abrirDiarias(registros.diarias)
  const ausencias = porPessoa(registros.ausencias)
  const afastadaEm = leitorDosAfastados(registros)
  const postos = emDezembro(registros.postos)
  const postosById = mapaPorId(postos)
  const riscos = mapaPorId(registros.riscos)
  const lancados = porPessoa(juntarLancamentos(registros.lancamentos, registros.recorrentes))
  // Keeps the active alimony entries of the 13th from November on. The query runs to January of
  // the next year, so for 2024 the months are 2024-11, 2024-12 and 2025-01; 'YYYY-MM' texts
  // compare in calendar order.
  const pensoesDescontadas = porPessoa(
    registros.lancamentos.filter(
      ({ competencia: mes, situacao, rubrica, descricao }) =>
        mes >= `${ano}-11` && situacao === 'ativo' && ehPensaoDoDecimo(rubrica?.nome, descricao),
    ),
  )
  const rescisoes = porPessoa(registros.rescisoes)
  const empresaDe = leitorDaEmpresa(empresas)
  // Built once for all people, as the rules, settings and posts do not change from one to another.
  const adicionaisDe = adicionaisPelaRegua({
    regua: { sindicatos, instrumentos },
    config,
    competencia,
    postosById,
    convencoes,
    base: baseDosAdicionais(config),
  })

  // Relies on the indexes above and does not change them, so people can be processed in any order.
  return (ficha: Funcionario, batidas: readonly Batida[] = []): ApuracaoDoDecimo => {
    const contrato = contratoDe(ficha, ano)
    // The last contract day within the year sets the pay, post and risk: leaving on 2024-08-20
    // gives that day, and the assignment is sought from 2024-08-01 to it. Whoever is still
    // employed gets December 31.
    const dia = tempoDeCasaNoAno(contrato)?.ate ?? `${ano}-12-31`
    const lotacoes = escalas.get(ficha.id) ?? []
    const noAno = fichaNoAno(ficha, ano)
    const lotacao = lotacaoNoPeriodo(lotacoes, noAno, { de: `${dia.slice(0, 7)}-01`, ate: dia })
    const postoId = lotacao?.postoId ?? ''
    // This is the ficha as it was on that day, which the additionals need; noAno above only
    // selects the contract.
    const noDia = fichaNaData(ficha, dia)
    const risco = leitorDoRisco({ riscos, postos: postosById, config, baseLegal }, noAno, lotacoes)(dia, postoId)
    const empresaId = empresaDe(noAno)
    const lancamentos = lancados.get(ficha.id) ?? []
    // The full ficha goes in together with the day. The result serves twice: as the base for the
    // average of variables and as the remuneration in the entrada.
    const remuneracao = remuneracaoMensal(
      { ficha, ajustes: config, riscoDoPosto: risco, lancamentos, empresaId },
      dia,
      baseLegal,
    )
    const { gratificacaoCentavos } = remuneracao

    // These leaves feed three things below: the INSS sentences, the months of the average and the
    // entrada.
    const { diasDeMaternidade, afastamentos } = afastadaEm(ficha.id, contrato)
    const noInss = frasesDoInssNoDecimo({ ...contrato, afastamentos }).join(' ')
    // Today's date goes along because a month that has not ended cannot enter the average.
    const periodo = periodoDaMediaDoDecimo({ ...contrato, afastamentos, hojeISO: hoje })
    const adicionais = adicionaisDe?.(noDia, postoId, lotacao && jornadaNaData(lotacao, dia).tipoJornada)
    const pedido = { ficha, parametros: config, remuneracaoBaseCentavos: remuneracao.centavos, dia }
    const trabalho = {
      batidas,
      lotacoes,
      postos,
      contratos,
      diarias: diarias.get(ficha.id) ?? [],
      adicionais,
      lancamentos,
    }
    // With no month to average, de and ate may be empty, so mediaDoDecimo is not called and the
    // average is zero.
    const media = periodo.meses
      ? mediaDoDecimo(periodo, { ...pedido, trabalho })
      : { centavos: 0, semPonto: 0, avisos: [] }

    // Optional fields are spread only when they have something to say: a false or zero condition
    // spreads nothing, so the key is absent rather than undefined.
    const entrada: EntradaDoDecimo = {
      ...contrato,
      mesesSemAvo: mesesSemAvoPorFaltas(ausencias.get(ficha.id) ?? [], ano),
      ...(afastamentos.length && { afastamentos }),
      remuneracaoCentavos: remuneracao.centavos,
      mediaVariaveisCentavos: media.centavos,
      ...(diasDeMaternidade > 0 && { diasDeMaternidade }),
      ...fichaDoIrrf(noAno),
      ...(pensoesDescontadas.has(ficha.id) && { pensaoDescontada: true }),
      fgtsPct: fgtsPctDaPessoa(encargosDaEmpresa(empresas, config, empresaId), noAno, competencia, baseLegal),
    }
    const noTermo = fraseDoQueOTermoPagou(rescisoes.get(ficha.id) ?? [], contrato)
    // Entries may be empty text, false or null; the flatMap at the end removes them, so the order
    // here is the order shown.
    const avisos = [
      noInss,
      noTermo,
      !ehDiaIso(ficha.admissao) && SEM_ADMISSAO,
      ...remuneracao.avisos,
      periodo.aviso,
      ...media.avisos,
    ]
    // A zero count of months without clock records, or a zero bonus, leaves its field out.
    return {
      funcionarioId: ficha.id,
      empresaId,
      entrada,
      ...(noInss && { noInss }),
      ...(noTermo && { noTermo }),
      ...(media.semPonto && { mesesSemPonto: media.semPonto }),
      ...(gratificacaoCentavos && { gratificacaoCentavos }),
      avisos: avisos.flatMap(aviso => aviso || []),
    }
  }
}
