import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { lerAdesoes } from '@/beneficios/perfis/lerOutrosBeneficios'
import { mudancasDoCampo, valeDesde, valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import { ADICIONAIS_DA_FUNCAO } from '@/cadastro/lembrados'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import {
  type Dia,
  mesAnterior,
  type Periodo,
  proximaCompetencia,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { type ComPassado, naData } from '@/data/passado/passado'
import { pagaODia } from '@/escalas/extras/extra'
import type { Extra, JornadaAnterior, Lotacao, PeriodoZerado } from '@/escalas/tipos'
import type { AjusteDeFrequencia, Batida } from '@/ponto/tipos'
import type { CabecalhoDaFolha } from '../folhaFechada'

/** O que um registro diz sobre uns dias, no que pesa no pagamento. */
export interface Trecho extends Periodo {
  marca: unknown[]
  /** Vale para o mês do calendário, e não só até o corte de um fechamento antecipado. */
  mesInteiro?: boolean
  /** Quase nunca muda o que se pagou: só refazendo a conta se sabe, e sem isso não se deixa recado. */
  soPelaConta?: boolean
}

const SEMPRE = '2000-01-01'
const NUNCA = '9999-12-31'

const noDia = (dia: Dia, ...marca: unknown[]): Trecho => ({ de: dia, ate: dia, marca })

/** O que um campo foi valendo desde sempre, cada valor até à véspera do seguinte: aqui, uma correção sem data também muda dias. */
function desdeSempre(viradas: readonly Dia[], marcaEm: (dia: Dia) => unknown[]): Trecho[] {
  const trechos: Trecho[] = []
  for (const de of [SEMPRE, ...[...viradas].sort()]) {
    const marca = marcaEm(de)
    const aberto = trechos.at(-1)
    if (aberto && iguais(aberto.marca, marca)) continue
    if (aberto) aberto.ate = somarDias(de, -1)
    trechos.push({ de, ate: NUNCA, marca, mesInteiro: true })
  }
  return trechos
}

const trechosDoSalario = (ficha: Funcionario): Trecho[] =>
  desdeSempre(
    mudancasDoCampo(ficha, 'salarioCentavos').map(mudanca => valeDesde(mudanca, 'salarioCentavos')),
    dia => ['salário', valorNaData(ficha, 'salarioCentavos', dia)],
  )

const CONTAM_DESDE_SEMPRE: ReadonlySet<string> = new Set(ADICIONAIS_DA_FUNCAO)

const trechosDosAdicionais = (ficha: Funcionario): Trecho[] =>
  ADICIONAIS_DA_FUNCAO.flatMap(adicional =>
    desdeSempre(
      (ficha.anteriores ?? []).flatMap(({ campo, ate }) => (campo === adicional ? somarDias(ate, 1) : [])),
      dia => [adicional, naData(ficha, dia)[adicional] || null],
    ),
  )

/** Dos campos que o servidor lembra, os que não mudam o que a pessoa recebe. */
const NAO_PESAM: ReadonlySet<string> = new Set([
  'postoNome',
  'experienciaDias',
  'experienciaProrrogacaoDias',
  'esocial.categoria',
  'esocial.aprendiz',
])

/** Cada mudança, do dia de que vale em diante. Uma correção destes não tem data, e não mexe nos meses fechados. */
const mudancasLembradas = <R extends { id: string } & ComPassado>(registro: R): Trecho[] =>
  (registro.anteriores ?? []).flatMap(({ campo, ate }) => {
    if (NAO_PESAM.has(campo) || CONTAM_DESDE_SEMPRE.has(campo)) return []
    const de = somarDias(ate, 1)
    const valor = valorNoCampo({ id: registro.id, dados: naData(registro, de) as DadosCrus }, campo)
    return { de, ate: NUNCA, marca: [campo, valor], mesInteiro: true }
  })

/** Do plano de que a pessoa saiu, os meses em que já não se lhe desconta. A que adere tarde não se cobra o que passou. */
const trechosDosPlanosAcabados = ({ outrosBeneficios }: Funcionario): Trecho[] =>
  lerAdesoes(outrosBeneficios, []).flatMap(({ beneficioId, ate }) =>
    ate
      ? { de: `${proximaCompetencia(ate)}-01`, ate: NUNCA, marca: ['saiu do plano', beneficioId], mesInteiro: true }
      : [],
  )

const marcaDaJornada = (j: JornadaAnterior) => [
  j.tipoJornada,
  j.horaEntrada,
  j.horaSaida,
  j.intervaloMin,
  j.diaBase,
  j.diasFolga,
]

/** Se é a mesma doença de antes, o INSS paga mais cedo os dias que se seguem, mas só os do que já lhe passou. */
const trechosDaDoenca = (de: Dia, mesmaDoenca: boolean | null | undefined): Trecho[] =>
  typeof mesmaDoenca === 'boolean' ? [{ ...noDia(de, 'mesma doença', mesmaDoenca), soPelaConta: true }] : []

const trechosDoPeriodoZerado = ({ canceladoEm, inicio, fim, mesmaDoenca, ...periodo }: PeriodoZerado): Trecho[] =>
  canceladoEm
    ? []
    : [
        {
          de: inicio,
          ate: fim || NUNCA,
          marca: [periodo.motivo, periodo.salario, periodo.variaveisAntes],
          mesInteiro: true,
        },
        ...trechosDaDoenca(inicio, mesmaDoenca),
      ]

function trechosDaLotacao(lotacao: Lotacao): Trecho[] {
  const jornadas = [...(lotacao.jornadasAnteriores ?? []), { ...lotacao, ate: NUNCA }].sort((a, b) =>
    a.ate.localeCompare(b.ate),
  )
  return [
    ...mudancasLembradas(lotacao),
    ...jornadas.map((jornada, i) => {
      const anterior = jornadas[i - 1]
      return { de: anterior ? somarDias(anterior.ate, 1) : SEMPRE, ate: jornada.ate, marca: marcaDaJornada(jornada) }
    }),
    ...(lotacao.diasAjustados ?? []).map(({ data, trabalha }) => noDia(data, trabalha)),
    ...(lotacao.registroExterno ?? []).map(({ inicio, fim }) => ({
      de: inicio,
      ate: fim || NUNCA,
      marca: ['externo'],
    })),
    ...(lotacao.escalaZerada ?? []).flatMap(trechosDoPeriodoZerado),
  ]
}

const FIM_DA_MADRUGADA = '10:00'

/** A batida que de manhã fecha um turno da noite pesa na véspera, que pode ser de outro mês. */
function trechosDaBatida({ data, tipo, desconsiderada }: Batida): Trecho[] {
  const trecho = noDia(diaNoFuso(data), data, tipo, !!desconsiderada)
  const daNoite = trecho.de && tipo !== 'Entrada' && horaDoInstante(data) < FIM_DA_MADRUGADA
  return [daNoite ? { ...trecho, de: somarDias(trecho.de, -1) } : trecho]
}

export const TRECHOS_DO_REGISTRO = {
  pontos: trechosDaBatida,
  frequencia_ajustes: ({ data, status }: AjusteDeFrequencia) => [noDia(data, status)],
  ocorrencias: ({ data, dataFim, status, aprovacao, horaInicio, horaFim }: Ocorrencia) => [
    { de: data, ate: dataFim || data, marca: [status, aprovacao, horaInicio, horaFim] },
  ],
  ocorrencias_detalhe: ({ data, mesmaDoenca }: DetalheDaOcorrencia) => trechosDaDoenca(data, mesmaDoenca),
  ferias: ({ inicio, fim, status, valores }: Ferias) =>
    status === 'Cancelada'
      ? []
      : [
          {
            de: inicio,
            ate: fim,
            // A média só se sabe quando se pagam: a folha que fechou antes não a tem.
            marca: [valores?.mediaDepoisCentavos, valores?.mediaVariaveisCentavos || null],
            mesInteiro: true,
          },
        ],
  escalas: trechosDaLotacao,
  // O afastamento de quem não tem lotação só está aqui.
  escalas_zeradas: trechosDoPeriodoZerado,
  extras: (extra: Extra) => (pagaODia(extra) ? [noDia(extra.data, extra.horario)] : []),
  funcionarios: (ficha: Funcionario) => [
    ...mudancasLembradas(ficha),
    ...[...(ficha.contratosAnteriores ?? []), ...(ficha.contratacaoCancelada ? [] : [ficha])].map(contrato => ({
      de: contrato.admissao || SEMPRE,
      ate: dataDaSaida(contrato) ?? NUNCA,
      marca: ['contrato'],
      mesInteiro: true,
    })),
    ...trechosDoSalario(ficha),
    ...trechosDosAdicionais(ficha),
    ...trechosDosPlanosAcabados(ficha),
  ],
} satisfies Record<string, (registro: never) => Trecho[]>

export type ColecaoDoPagamento = keyof typeof TRECHOS_DO_REGISTRO

export const trechosDe = (colecao: ColecaoDoPagamento, registro: object | null): Trecho[] =>
  registro ? TRECHOS_DO_REGISTRO[colecao](registro as never).filter(({ de, ate }) => de && ate) : []

const retrato = (trechos: readonly Trecho[], periodoDe: (trecho: Trecho) => Periodo = trecho => trecho): string =>
  trechos
    .flatMap(trecho => {
      const periodo = periodoDe(trecho)
      const de = [trecho.de, periodo.de].sort()[1]!
      const ate = [trecho.ate, periodo.ate].sort()[0]!
      return de <= ate ? JSON.stringify([de, ate, trecho.marca]) : []
    })
    .sort()
    .join()

export const mudouAlgumDia = (antes: readonly Trecho[], depois: readonly Trecho[]): boolean =>
  retrato(antes) !== retrato(depois)

export function primeiroDiaQueMudou(antes: readonly Trecho[], depois: readonly Trecho[]): Dia | undefined {
  const soNuns = (uns: readonly Trecho[], outros: readonly Trecho[]) =>
    uns.flatMap(({ de, ate, marca }) => {
      const noutros = outros.filter(outro => outro.de === de && iguais(outro.marca, marca)).map(outro => outro.ate)
      if (noutros.includes(ate)) return []
      // O que só passou a acabar noutro dia continua a valer até lá.
      return noutros[0] ? somarDias([ate, noutros[0]].sort()[0]!, 1) : de
    })
  return [...soNuns(antes, depois), ...soNuns(depois, antes)].sort()[0]
}

/** Nem o fechamento antecipado apura o dia de hoje; o salário, ele paga do mês inteiro. */
export const podeEstarPago = ({ de, mesInteiro }: Trecho, hoje: Dia): boolean =>
  mesInteiro ? de.slice(0, 7) <= hoje.slice(0, 7) : de < hoje

/** Os dias que um fechamento antecipado deixou para depois são do fechamento seguinte. */
export function fechamentosAtingidos(
  fechadas: readonly CabecalhoDaFolha[],
  antes: readonly Trecho[],
  depois: readonly Trecho[],
): CabecalhoDaFolha[] {
  return fechadas.filter(({ competencia, empresaId, apuradoAte, reabertaEm }) => {
    const anterior = fechadas.find(f => f.competencia === mesAnterior(competencia) && f.empresaId === empresaId)
    const mes = { de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) }
    const apurado = {
      de: anterior?.apuradoAte ? somarDias(anterior.apuradoAte, 1) : mes.de,
      ate: apuradoAte || mes.ate,
    }
    const periodoDe = ({ mesInteiro }: Trecho) => (mesInteiro ? mes : apurado)
    const oQuePesa = (trechos: readonly Trecho[]) =>
      retrato(
        trechos.filter(t => !t.soPelaConta),
        periodoDe,
      )
    return !reabertaEm && oQuePesa(antes) !== oQuePesa(depois)
  })
}
