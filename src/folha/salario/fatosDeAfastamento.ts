import type { Ferias } from '@/afastamentos/tipos'
import {
  afastamentoAnteriorEm60Dias,
  codigoDeAfastamentoDaEscalaZerada,
  codigoDeAfastamentoDoMotivo,
  inicioPelasAusenciasAnteriores,
  MOTIVOS_QUE_SOMAM_15_DIAS,
} from '@/cadastro/esocial/codigosDeAfastamento'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss, normalizarPeriodo, periodoNaData } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from './diasDaEmpresa'

/** Um afastamento contínuo por doença ou acidente, venha dos atestados ou da escala zerada. */
export interface FatoDeAfastamento {
  chave: string
  origem: 'escala_zerada' | 'ausencia'
  codMotAfast: string
  /** Recuado até o primeiro dos atestados colados no período; de quem adoece nas férias, o dia em que elas acabam. */
  inicio: Dia
  inicioLancado: Dia
  fim: Dia | null
  /** Quantos dos dias da empresa os afastamentos anteriores já gastaram. */
  consumidoAntes: number
  somaCom: { inicio: Dia; fim: Dia; colado: boolean } | null
  /** Ninguém disse se é a mesma doença, e a resposta muda quem paga. */
  semResposta: { inicio: Dia; fim: Dia; consumiria: number } | null
  /** Se é a doença do afastamento anterior; nulo enquanto ninguém o disse. */
  mesmaDoenca: boolean | null
  /** O lançamento do atestado que o abre, onde isso se diz. */
  atestado?: string
  periodo?: PeriodoZerado
}

/** O que os motivos das ausências decidem sobre um período da escala zerada: com isto, sabe-se quem paga cada dia dele. */
export type ContagemDoPeriodo = Pick<FatoDeAfastamento, 'inicio' | 'consumidoAntes' | 'semResposta'>
export type ContagensPorPeriodo = Readonly<Record<string, ContagemDoPeriodo>>
export type ContagensPorPessoa = Readonly<Record<string, ContagensPorPeriodo>>

type AusenciaComResposta = Ausencia & { mesmaDoenca?: boolean | null }

interface DiaDeAtestado {
  data: Dia
  motivo?: string
  codMotAfast: string
  grupoId: string
}

const SOZINHO = { consumidoAntes: 0, somaCom: null, semResposta: null, mesmaDoenca: null }

export const diasContadosAte = (fato: Pick<FatoDeAfastamento, 'inicio' | 'consumidoAntes'>, dia: Dia): number =>
  fato.consumidoAntes + (diasEntre(fato.inicio, dia) ?? 0) + 1

const diasDeAtestado = (ausencias: readonly Ausencia[]): DiaDeAtestado[] =>
  [...ausenciasPorDia(ausencias)]
    .flatMap(([data, doDia]) =>
      doDia.map(({ motivo, grupoId }) => ({
        data,
        motivo,
        codMotAfast: codigoDeAfastamentoDoMotivo(motivo),
        grupoId: grupoId?.trim() ?? '',
      })),
    )
    .filter(({ codMotAfast }) => MOTIVOS_QUE_SOMAM_15_DIAS.includes(codMotAfast))
    .sort((a, b) => a.data.localeCompare(b.data))

function fatoDoPeriodo(periodo: PeriodoZerado, atestados: readonly DiaDeAtestado[]): FatoDeAfastamento[] {
  const datas = normalizarPeriodo(periodo)
  if (!datas || !afastamentoPeloInss(periodo.motivo)) return []
  const codMotAfast = codigoDeAfastamentoDaEscalaZerada(periodo.motivo)
  const inicio = inicioPelasAusenciasAnteriores(datas.inicio, codMotAfast, atestados) ?? datas.inicio
  const fato = { chave: periodo.id, codMotAfast, inicio, inicioLancado: datas.inicio, fim: datas.fim, periodo }
  return [{ ...SOZINHO, ...fato, origem: 'escala_zerada' }]
}

function fatosDosAtestados(atestados: readonly DiaDeAtestado[], zerados: readonly FatoDeAfastamento[]) {
  const fatos: FatoDeAfastamento[] = []
  for (const { data, codMotAfast, grupoId } of atestados) {
    const doCodigo = (fato: FatoDeAfastamento) => fato.codMotAfast === codMotAfast
    // O INSS pode ter concedido como acidente o que o atestado diz ser doença.
    const desde = (fato: FatoDeAfastamento) => (doCodigo(fato) ? fato.inicio : fato.inicioLancado)
    if (zerados.some(fato => desde(fato) <= data && data <= (fato.fim ?? data))) continue
    const anterior = fatos.findLast(doCodigo)
    if (anterior?.fim && anterior.fim >= somarDias(data, -1)) anterior.fim = data
    else {
      const chave = grupoId || `dia:${data}`
      fatos.push({ ...SOZINHO, chave, origem: 'ausencia', codMotAfast, inicio: data, inicioLancado: data, fim: data })
    }
  }
  return fatos
}

const gastosPor = (fato: FatoDeAfastamento, fim: Dia): number =>
  Math.min(DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO, diasContadosAte(fato, fim))

/** A doença que passou a acidente, ou o contrário, sem um dia de trabalho no meio: os dias da empresa são os mesmos. */
function seguirODeOutroCodigo(fato: FatoDeAfastamento, anteriores: readonly FatoDeAfastamento[]): FatoDeAfastamento {
  const vespera = somarDias(fato.inicio, -1)
  const anterior = anteriores.find(({ fim, codMotAfast }) => fim === vespera && codMotAfast !== fato.codMotAfast)
  return anterior ? { ...fato, consumidoAntes: gastosPor(anterior, vespera) } : fato
}

function somarAoAnterior(fato: FatoDeAfastamento, anteriores: readonly FatoDeAfastamento[]): FatoDeAfastamento {
  const { mesmaDoenca } = fato
  const anterior = afastamentoAnteriorEm60Dias(fato, anteriores)
  if (!anterior) return fato
  const { inicio, fim } = anterior
  const gastos = gastosPor(anterior, fim)
  const colado = somarDias(fim, 1) === fato.inicio
  if (colado || mesmaDoenca)
    return { ...fato, consumidoAntes: Math.max(gastos, fato.consumidoAntes), somaCom: { inicio, fim, colado } }
  const consumiria = gastos - fato.consumidoAntes
  const passaria =
    consumiria > 0 &&
    (!fato.fim || consumiria + diasContadosAte(fato, fato.fim) > DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO)
  return mesmaDoenca !== false && passaria ? { ...fato, semResposta: { inicio, fim, consumiria } } : fato
}

/** Os 15 dias da empresa só correm depois das férias: as delas já estão pagas. */
function depoisDasFerias(fato: FatoDeAfastamento, ferias: readonly Ferias[]): FatoDeAfastamento[] {
  const periodos = ferias.flatMap(umas => periodoDasFerias(umas) ?? []).sort((a, b) => a.inicio.localeCompare(b.inicio))
  const inicio = periodos.reduce(
    (dia, { inicio, fim }) => (inicio <= dia && dia <= fim ? somarDias(fim, 1) : dia),
    fato.inicio,
  )
  return fato.fim && fato.fim < inicio ? [] : [{ ...fato, inicio }]
}

interface RegistrosDoAfastamento {
  ausencias: readonly AusenciaComResposta[]
  periodos: readonly PeriodoZerado[]
  ferias?: readonly Ferias[]
  /** O que se acabou de responder na tela, pela chave do fato: vale mais que o guardado. */
  mesmaDoenca?: Readonly<Record<string, boolean>>
  /** Para quem não lê os motivos das ausências: o que o servidor contou com eles. */
  contagens?: ContagensPorPeriodo | undefined
}

const fatosJaContados = (periodos: readonly PeriodoZerado[], contagens: ContagensPorPeriodo): FatoDeAfastamento[] =>
  periodos.flatMap(periodo => {
    const contagem = contagens[periodo.id]
    return contagem ? fatoDoPeriodo(periodo, []).map(fato => ({ ...fato, ...contagem })) : []
  })

export function fatosDeAfastamento({
  ausencias,
  periodos,
  ferias = [],
  mesmaDoenca,
  contagens,
}: RegistrosDoAfastamento): FatoDeAfastamento[] {
  if (contagens) return fatosJaContados(periodos, contagens)
  const atestados = diasDeAtestado(ausencias)
  const noInss = periodos.filter(({ motivo }) => afastamentoPeloInss(motivo))
  const zerados = periodos.flatMap(periodo => {
    // O período que prorroga outro começa no seu próprio dia, ainda que um atestado só cubra os dois.
    const outros = noInss.filter(outro => outro !== periodo)
    return fatoDoPeriodo(
      periodo,
      atestados.filter(({ data }) => !periodoNaData(outros, data)),
    )
  })
  const respostasDoGrupo = (grupoId: string | undefined) =>
    ausencias.flatMap(uma =>
      grupoId && uma.grupoId?.trim() === grupoId && uma.mesmaDoenca !== undefined ? [uma.mesmaDoenca] : [],
    )

  /** O período leva a resposta que o atestado tinha quando passou ao INSS: corrigida nele, ou tirada, é a dele que vale. */
  function comAResposta(fato: FatoDeAfastamento): FatoDeAfastamento {
    const { chave, periodo, inicio, codMotAfast } = fato
    const doComeco = atestados.find(dia => dia.data === inicio && dia.codMotAfast === codMotAfast)?.grupoId
    const atestado = periodo ? doComeco : chave
    const nosAtestados = [...respostasDoGrupo(atestado), ...respostasDoGrupo(doComeco)]
    const guardada = nosAtestados.length
      ? nosAtestados.find(resposta => typeof resposta === 'boolean')
      : periodo?.mesmaDoenca
    return { ...fato, atestado, mesmaDoenca: mesmaDoenca?.[chave] ?? guardada ?? null }
  }

  const emOrdem = [...zerados, ...fatosDosAtestados(atestados, zerados)]
    .flatMap(fato => depoisDasFerias(fato, ferias))
    .sort((a, b) => a.inicio.localeCompare(b.inicio) || a.chave.localeCompare(b.chave))
  const fatos: FatoDeAfastamento[] = []
  for (const fato of emOrdem) fatos.push(somarAoAnterior(seguirODeOutroCodigo(comAResposta(fato), fatos), fatos))
  return fatos
}

export const contagensDosPeriodos = (registros: RegistrosDoAfastamento): ContagensPorPeriodo =>
  Object.fromEntries(
    fatosDeAfastamento(registros).flatMap(({ origem, chave, inicio, consumidoAntes, semResposta }) =>
      origem === 'escala_zerada' ? [[chave, { inicio, consumidoAntes, semResposta }]] : [],
    ),
  )
