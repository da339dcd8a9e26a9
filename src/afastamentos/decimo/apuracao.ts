import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { cargosNaData } from '@/convencoes/cargos/passadoDosCargos'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import { MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import { leitorDaEmpresa } from '@/folha/calculo/leitorDaEmpresa'
import { diaDeReferencia } from '@/folha/calculo/periodoDeApuracao'
import type { RegistrosDaFolha } from '@/folha/calculo/registrosDaFolha'
import { DIAS_DO_SALARIO_MATERNIDADE } from '@/folha/contrato/escalaZeradaSalario'
import { noContratoDoMes } from '@/folha/contrato/noContratoDoMes'
import { fichaNaData } from '@/folha/contrato/vigenciaContratual'
import { encargosDaEmpresa, fgtsPctDaPessoa } from '@/folha/parametros/encargos'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import { fichaDoIrrf } from '@/folha/tabelas/deducoesDaFicha'
import type { Busca } from '@/ponto/frequencia/batidasReunidas'
import { abrirDiarias, buscaDasDiarias } from '@/ponto/frequencia/diariasReunidas'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { Batida } from '@/ponto/tipos'
import { mediaDosMeses } from '../ferias/mediaDasFerias'
import type { Ocorrencia } from '../tipos'
import { afastadaNoAno } from './afastadaNoAno'
import { type ContratoNoAno, mesesSemAvoPorFaltas, periodoDaMediaDoDecimo, tempoDeCasaNoAno } from './avos'
import type { EntradaDoDecimo } from './calcularDecimo'

type DaFolha =
  | 'config'
  | 'empresas'
  | 'funcionarios'
  | 'escalas'
  | 'zeradas'
  | 'diarias'
  | 'postos'
  | 'contratos'
  | 'riscos'
  | 'recorrentes'
  | 'sindicatos'
  | 'instrumentos'

export type RegistrosDoDecimo = Pick<RegistrosDaFolha, DaFolha | 'biblioteca'> & { faltas: readonly Ocorrencia[] }

/** De todos, ou só de algumas pessoas. */
export function buscasDoDecimo(ano: number, pessoas?: string[]): Record<DaFolha | 'faltas', Busca> {
  const busca = (colecao: string, ...filtros: Filtro[]): Busca => ({ colecao, filtros })
  const delas = (campo: string): Filtro[] => (pessoas ? [[campo, 'in', pessoas]] : [])
  const doAno: Filtro[] = [
    ['data', '>=', somarDias(`${ano}-01-01`, -MAXIMO_DE_DIAS_DA_AUSENCIA)],
    ['data', '<=', `${ano}-12-31`],
  ]
  const doAnoInteiro = buscaDasDiarias({ de: `${ano}-01-01`, ate: `${ano}-12-31` })
  return {
    config: busca('config', [CAMPO_ID, '==', 'dp']),
    empresas: busca('empresas'),
    funcionarios: busca('funcionarios', ...delas(CAMPO_ID)),
    escalas: busca('escalas', ...delas('funcionarioId')),
    // Uma licença prolongada com outro lançamento conta os dias desde o primeiro.
    zeradas: busca('escalas_zeradas', ...delas('funcionarioId'), [
      'fimBusca',
      '>=',
      somarDias(`${ano}-01-01`, -DIAS_DO_SALARIO_MATERNIDADE),
    ]),
    diarias: busca('diarias_do_mes', ...delas('funcionarioId'), ...doAnoInteiro.filtros),
    postos: busca('postos'),
    contratos: busca('contratos'),
    riscos: busca('postos_risco'),
    recorrentes: busca('lancamentos_previa', ...delas('funcionarioId'), ['recorrente', '==', true]),
    sindicatos: busca('sindicatos'),
    instrumentos: busca('instrumentos'),
    faltas: busca('ocorrencias', ...delas('funcionarioId'), ['status', '==', 'Falta'], ...doAno),
  }
}

/** De quem foi readmitido, o 13º é do contrato em que o ano acabou; o de outro saiu no acerto dele. */
export const fichaNoAno = (ficha: Funcionario, ano: number): Funcionario => noContratoDoMes(ficha, `${ano}-12`)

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
  /** O abono dos meses que o INSS pagou é dele. */
  noInss?: string
  /** Contam zero na média. */
  mesesSemPonto?: number
  /** A parte da remuneração de dezembro que são gratificações de todo mês. */
  gratificacaoCentavos?: number
  avisos: string[]
}

const SEM_ADMISSAO = 'A ficha não tem o dia da admissão: os avos foram contados desde janeiro.'

/** O que a conta do 13º precisa de cada pessoa. Sem as batidas dela, a média dos variáveis sai zero. */
export function apuradorDoDecimo(registros: RegistrosDoDecimo, ano: number, hoje: Dia, baseLegal: BaseParaCalculo) {
  const competencia = `${ano}-12`
  const emDezembro = <L extends readonly object[]>(lista: L): L => todosNaData(lista, diaDeReferencia(competencia))
  const { sindicatos, contratos, biblioteca: convencoes } = registros
  const empresas = emDezembro(registros.empresas)
  const instrumentos = emDezembro(registros.instrumentos)
  const config = cargosNaData({ ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] }, diaDeReferencia(competencia))
  const escalas = porPessoa(registros.escalas)
  const zeradas = porPessoa(registros.zeradas)
  const diarias = abrirDiarias(registros.diarias)
  const faltas = porPessoa(registros.faltas)
  const postos = emDezembro(registros.postos)
  const postosById = mapaPorId(postos)
  const riscos = mapaPorId(registros.riscos)
  const recorrentes = porPessoa(registros.recorrentes)
  const empresaDe = leitorDaEmpresa(empresas)
  const adicionaisDe = adicionaisPelaRegua({
    regua: { sindicatos, instrumentos },
    config,
    competencia,
    postosById,
    convencoes,
    base: baseDosAdicionais(config),
  })

  return (ficha: Funcionario, batidas: readonly Batida[] = []): ApuracaoDoDecimo => {
    const contrato = contratoDe(ficha, ano)
    const dia = tempoDeCasaNoAno(contrato)?.ate ?? `${ano}-12-31`
    const lotacoes = escalas.get(ficha.id) ?? []
    const noAno = fichaNoAno(ficha, ano)
    const lotacao = lotacaoNoPeriodo(lotacoes, noAno, { de: `${dia.slice(0, 7)}-01`, ate: dia })
    const postoId = lotacao?.postoId ?? ''
    const noDia = fichaNaData(ficha, dia)
    const risco = leitorDoRisco({ riscos, postos: postosById, config, baseLegal }, noAno, lotacoes)(dia, postoId)
    const empresaId = empresaDe(noAno)
    const lancamentos = recorrentes.get(ficha.id) ?? []
    const remuneracao = remuneracaoMensal(
      { ficha, ajustes: config, riscoDoPosto: risco, lancamentos, empresaId },
      dia,
      baseLegal,
    )
    const { gratificacaoCentavos } = remuneracao

    const periodo = periodoDaMediaDoDecimo({ ...contrato, hojeISO: hoje })
    const adicionais = adicionaisDe?.(noDia, postoId, lotacao && jornadaNaData(lotacao, dia).tipoJornada)
    const pedido = { ficha, parametros: config, remuneracaoBaseCentavos: remuneracao.centavos, dia }
    const media =
      periodo.meses && batidas.length
        ? mediaDosMeses(periodo, 'da média', {
            ...pedido,
            trabalho: { batidas, lotacoes, postos, contratos, diarias: diarias.get(ficha.id) ?? [], adicionais },
          })
        : { centavos: 0, semPonto: periodo.meses, avisos: [] }

    const { diasDeMaternidade, noInss } = afastadaNoAno(zeradas.get(ficha.id) ?? [], contrato)
    const entrada: EntradaDoDecimo = {
      ...contrato,
      mesesSemAvo: mesesSemAvoPorFaltas(faltas.get(ficha.id) ?? [], ano),
      remuneracaoCentavos: remuneracao.centavos,
      mediaVariaveisCentavos: media.centavos,
      ...(diasDeMaternidade > 0 && { diasDeMaternidade }),
      ...fichaDoIrrf(noAno),
      fgtsPct: fgtsPctDaPessoa(encargosDaEmpresa(empresas, config, empresaId), noAno, competencia, baseLegal),
    }
    const avisos = [
      noInss,
      !ehDiaIso(ficha.admissao) && SEM_ADMISSAO,
      ...remuneracao.avisos,
      periodo.aviso,
      ...media.avisos,
    ]
    return {
      funcionarioId: ficha.id,
      empresaId,
      entrada,
      ...(noInss && { noInss }),
      ...(media.semPonto && { mesesSemPonto: media.semPonto }),
      ...(gratificacaoCentavos && { gratificacaoCentavos }),
      avisos: avisos.flatMap(aviso => aviso || []),
    }
  }
}
