/*
 * Prices one post under several work scales and tells which is cheapest and why. For each distinct
 * scale, compararEscalas gets the shifts from encaixeDaEscala, quadroDoPosto turns their holders
 * into people with coverage, and precificarPostos prices the shifts one by one. comPreco averages
 * those lines into a cost per person and a monthly total, while semPreco keeps a scale without a
 * price in the list. Pending items and parameter notices gather in two collections shared by the
 * whole run. The cheapest is picked only after that, and motivosDaDiferenca measures the others
 * against it.
 */
import type { Cargo } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { comSinal } from '@/data/texto/dinheiro'
import { comCasas } from '@/faturamento/tributos/parametrosDosTributos'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { MINUTOS_DO_DIA } from '../precos/horas'
import { PRECIFICACAO_PADRAO } from '../precos/parametros'
import { precificarPostos } from '../precos/precificacaoAutomatica'
import { type CoberturaDoPosto, coberturaDoPosto, emPessoas } from '../precos/precoPosto'
import type { ItemDaProposta, LinhaDoPreco, PendenciaDoPreco } from '../precos/tipos'
import {
  type EncaixeDaEscala,
  encaixeDaEscala,
  type PostoAComparar,
  type RegrasDaComparacao,
  type TurnoDoEncaixe,
} from './encaixeDaEscala'

const TRANSPORTE = /transporte/i
const REFEICAO = /refei|alimenta/i
const ABSENTEISMO_PADRAO_PCT = 5
const CENTAVOS_QUE_CONTAM = 100
const MOTIVOS_DITOS = 3

/**
 * Feeds both the CustoPorPessoa type and the loop in comPreco that averages the parts, so a new
 * name here also needs its value in custoPorPessoaDaLinha.
 */
const PARTES_DA_PESSOA = [
  'salario',
  'risco',
  'noturno',
  'extras',
  'dsr',
  'feriado',
  'encargos',
  'valeTransporte',
  'refeicao',
  'outrosInsumos',
  'intervalo',
  'custo',
  'administracao',
  'tributo',
  'preco',
] as const

type ParteDaPessoa = (typeof PARTES_DA_PESSOA)[number]
export type CustoPorPessoa = Record<`${ParteDaPessoa}Centavos`, number>

/**
 * Risk pay is what remains of adicionais once the named parts come out: 100000 less 30000 noturno,
 * 20000 extras, 10000 dsr and 5000 feriado leaves 35000. Other supplies are found the same way.
 * Custo includes reposição and leaves out administração and tax.
 */
function custoPorPessoaDaLinha({ detalhe, insumos, precoUnitarioCentavos }: LinhaDoPreco): CustoPorPessoa {
  const dosInsumos = (nome: RegExp) =>
    insumos.reduce((soma, insumo) => soma + (nome.test(insumo.nome) ? insumo.centavos : 0), 0)
  const valeTransporteCentavos = dosInsumos(TRANSPORTE)
  const refeicaoCentavos = dosInsumos(REFEICAO)
  const { feriadoCentavos = 0, intervaloCentavos = 0 } = detalhe
  return {
    salarioCentavos: detalhe.salarioCentavos,
    riscoCentavos:
      detalhe.adicionaisCentavos -
      detalhe.noturnoCentavos -
      detalhe.extrasCentavos -
      detalhe.dsrCentavos -
      feriadoCentavos,
    noturnoCentavos: detalhe.noturnoCentavos,
    extrasCentavos: detalhe.extrasCentavos,
    dsrCentavos: detalhe.dsrCentavos,
    feriadoCentavos,
    encargosCentavos: detalhe.encargosCentavos,
    valeTransporteCentavos,
    refeicaoCentavos,
    outrosInsumosCentavos: detalhe.insumosCentavos - intervaloCentavos - valeTransporteCentavos - refeicaoCentavos,
    intervaloCentavos,
    custoCentavos:
      detalhe.salarioCentavos +
      detalhe.adicionaisCentavos +
      detalhe.encargosCentavos +
      detalhe.insumosCentavos +
      detalhe.reposicaoCentavos,
    administracaoCentavos: detalhe.administracaoCentavos,
    tributoCentavos: detalhe.impostoCentavos,
    precoCentavos: precoUnitarioCentavos,
  }
}

export interface OpcaoDeEscala extends EncaixeDaEscala {
  cobertura: CoberturaDoPosto | null
  /** Com a cobertura, antes de inteirar. */
  pessoasExatas: number
  pessoas: number
  /** A média das pessoas de todos os turnos. */
  porPessoa: CustoPorPessoa | null
  /** Uma por turno. */
  linhas: LinhaDoPreco[]
  custoMensalCentavos: number | null
  precoMensalCentavos: number | null
  comparavel: boolean
}

export interface ComparacaoDeEscalas {
  escalas: OpcaoDeEscala[]
  maisBarata: string | null
  /**
   * Holds the other scales that have a price. The difference can be negative: a scale with a
   * serious notice may cost less than maisBarata, for which it doesn't compete.
   */
  porque: { tipo: string; diferencaCentavos: number; motivos: string[] }[]
  pendencias: PendenciaDoPreco[]
  avisosDosParametros: string[]
}

/** 4,0000000001 são quatro pessoas. */
const inteirar = (pessoas: number) => Math.ceil(pessoas - 1e-9)

/** O posto como ele vai à proposta: as pessoas de um turno, que já contam quem cobre as férias e as faltas. */
export function itemDoTurno(
  tipo: string,
  posto: PostoAComparar,
  { inicio, fim, brutoMin }: TurnoDoEncaixe,
  quantidade: number,
): ItemDaProposta {
  const { periculosidade, insalubridadePct, armamento, vtDiaCentavos, todosOsDias } = posto
  // Optional extras enter the item only when truthy, so a zero percentage or a false flag leaves
  // the key out. A full-day shift takes its start as its end, whatever fim says.
  return {
    cargo: posto.funcao,
    modo: 'pessoas',
    quantidade,
    jornada: tipo,
    horaInicio: inicio,
    horaFim: brutoMin >= MINUTOS_DO_DIA ? inicio : fim,
    coberturaNasPessoas: true,
    ...(periculosidade && { periculosidade }),
    ...(insalubridadePct && { insalubridadePct }),
    ...(armamento && { armamento }),
    ...(vtDiaCentavos && { vtDiaCentavos }),
    ...(todosOsDias && { todosOsDias }),
  }
}

interface Cenario {
  escalas: readonly string[]
  posto: PostoAComparar
  regras: RegrasDaComparacao
  cfg: Partial<ParametrosDoPreco>
  cargos: readonly Cargo[]
}

const semPreco = (encaixe: EncaixeDaEscala): OpcaoDeEscala => ({
  ...encaixe,
  cobertura: null,
  pessoasExatas: 0,
  pessoas: 0,
  porPessoa: null,
  linhas: [],
  custoMensalCentavos: null,
  precoMensalCentavos: null,
  comparavel: false,
})

type Quadro = Pick<OpcaoDeEscala, 'pessoasExatas' | 'pessoas'> & { cobertura: CoberturaDoPosto }

function quadroDoPosto(
  { titulares }: EncaixeDaEscala,
  parametros: ParametrosDoPreco,
  { pessoasInteiras }: RegrasDaComparacao,
): Quadro {
  const cobertura = coberturaDoPosto(titulares, {
    feriasPct: parametros.coberturaFeriasPct ?? PRECIFICACAO_PADRAO.coberturaFeriasPct,
    absenteismoPct: parametros.coberturaAbsenteismoPct ?? ABSENTEISMO_PADRAO_PCT,
    treinamentoPct: parametros.coberturaTreinamentoPct ?? 0,
  })
  // Whole people come from the unrounded figure, not from pessoasExatas: 4.003 people become 5,
  // which the two-place value would hide.
  const pessoasExatas = comCasas(cobertura.pessoas, 2)
  return { cobertura, pessoasExatas, pessoas: pessoasInteiras ? inteirar(cobertura.pessoas) : pessoasExatas }
}

/**
 * The average is weighted by holders: two shifts of 2 holders, costing 500000 and 560000 per
 * person, add up to 2120000, so a person costs 530000 and 5 people cost 2650000 a month. linhas
 * needs one line per shift in the order of turnos, since the two are matched by index.
 */
function comPreco(encaixe: EncaixeDaEscala, linhas: LinhaDoPreco[], quadro: Quadro): OpcaoDeEscala {
  const { titulares, turnos, avisos } = encaixe
  const { pessoas } = quadro
  const custos = linhas.map(custoPorPessoaDaLinha)
  const dosTurnos = (campo: keyof CustoPorPessoa) =>
    custos.reduce((soma, custo, i) => soma + custo[campo] * turnos[i]!.titulares, 0)
  // Multiplies before rounding; starting from the rounded porPessoa would multiply its rounding
  // error by the headcount.
  const doMes = (campo: keyof CustoPorPessoa) => Math.round((dosTurnos(campo) * pessoas) / titulares)
  const porPessoa = Object.fromEntries(
    PARTES_DA_PESSOA.map(parte => [`${parte}Centavos`, Math.round(dosTurnos(`${parte}Centavos`) / titulares)]),
  ) as CustoPorPessoa
  const precoMensalCentavos = doMes('precoCentavos')
  return {
    ...encaixe,
    ...quadro,
    porPessoa,
    linhas,
    custoMensalCentavos: doMes('custoCentavos'),
    precoMensalCentavos,
    comparavel: Number.isFinite(precoMensalCentavos) && !avisos.some(({ grave }) => grave),
  }
}

interface GrupoDeCusto {
  campos: (keyof CustoPorPessoa)[]
  frase: (valor: string, opcao: OpcaoDeEscala, barata: OpcaoDeEscala, aMais: boolean) => string
}

/**
 * Each cost field sits in a single group, so no amount is told twice. Administração and tax are in
 * none, since custoMensalCentavos leaves them out, and neither are the custo and preco totals,
 * which would count the same money again.
 */
const GRUPOS_DE_CUSTO: readonly GrupoDeCusto[] = [
  {
    campos: ['salarioCentavos', 'riscoCentavos', 'encargosCentavos', 'outrosInsumosCentavos'],
    frase: (valor, opcao, barata) =>
      `quadro: ${emPessoas(opcao.pessoas)} pessoas contra ${emPessoas(barata.pessoas)} (${valor} de salário, encargos e uniforme)`,
  },
  { campos: ['noturnoCentavos', 'dsrCentavos'], frase: valor => `adicional noturno e DSR: ${valor}` },
  { campos: ['extrasCentavos'], frase: valor => `hora extra da escala: ${valor}` },
  {
    campos: ['feriadoCentavos'],
    frase: (valor, { tipo }, _, aMais) =>
      `feriado trabalhado: ${valor}${aMais && tipo === '12x36' ? ' (no 12x36, o plantão do feriado é pago a mais)' : ''}`,
  },
  {
    campos: ['valeTransporteCentavos'],
    frase: (valor, opcao, barata) =>
      `vale-transporte: ${valor} (${opcao.diasPorPessoaMes} vales por pessoa no mês contra ${barata.diasPorPessoaMes})`,
  },
  {
    campos: ['refeicaoCentavos'],
    frase: (valor, opcao, barata) =>
      `refeição: ${valor} (${opcao.diasPorPessoaMes} dias contra ${barata.diasPorPessoaMes})`,
  },
  { campos: ['intervaloCentavos'], frase: valor => `intervalo pago: ${valor}` },
]

/** As três maiores diferenças de custo entre a escala e a mais barata. */
export function motivosDaDiferenca(opcao: OpcaoDeEscala, barata: OpcaoDeEscala): string[] {
  // Starts from the rounded cost per person, so its sums can differ by some cents from
  // custoMensalCentavos. The ! holds because doMes first runs after the check below.
  const doMes = ({ porPessoa, pessoas }: OpcaoDeEscala, campos: GrupoDeCusto['campos']) =>
    campos.reduce((soma, campo) => soma + porPessoa![campo], 0) * pessoas
  if (!opcao.porPessoa || !barata.porPessoa) return []
  // Size counts and not sign, so a saving can come before an extra cost: of +120000, -80000,
  // +50000, +30000 and +60, the last falls under the threshold, the 30000 is cut, and three are
  // told. The reasons need not add up to diferencaCentavos.
  return GRUPOS_DE_CUSTO.map(grupo => ({ grupo, diferenca: doMes(opcao, grupo.campos) - doMes(barata, grupo.campos) }))
    .filter(({ diferenca }) => Math.abs(diferenca) >= CENTAVOS_QUE_CONTAM)
    .sort((a, b) => Math.abs(b.diferenca) - Math.abs(a.diferenca))
    .slice(0, MOTIVOS_DITOS)
    .map(({ grupo, diferenca }) => grupo.frase(comSinal(diferenca), opcao, barata, diferenca > 0))
}

/** Quanto o mesmo posto custa em cada escala, com o preço de pessoa que a proposta usa. */
export function compararEscalas(
  { escalas, posto, regras, cfg, cargos }: Cenario,
  baseLegal: BaseParaCalculo = fonteDaBase(),
): ComparacaoDeEscalas {
  // A cobertura entra aqui pelo número de pessoas, e não no custo de cada uma.
  const parametros: ParametrosDoPreco = { ...PRECIFICACAO_PADRAO, ...cfg, reposicaoNoModoPessoas: false }
  // Keyed by what is missing, so the same gap in several shifts or scales is listed once, as first
  // found.
  const pendencias = new Map<string, PendenciaDoPreco>()
  const avisosDosParametros = new Set<string>()

  // Gives an empty list when the pricing isn't complete, which later leaves the whole scale
  // without a price. The pending items are recorded before that, so the gap is still told.
  function precificarTurno(tipo: string, turno: TurnoDoEncaixe, pessoas: number): LinhaDoPreco[] {
    const { horasExtrasMes, feriadoHorasMes, feriadoFatorPct, intervaloIndenizadoHorasMes } = turno
    const item = {
      ...itemDoTurno(tipo, posto, turno, pessoas),
      horasExtrasMes,
      feriadoHorasMes,
      feriadoFatorPct,
      intervaloIndenizadoHorasMes,
    }
    const resultado = precificarPostos([item], cargos, parametros, {}, baseLegal)
    for (const pendencia of resultado.pendencias)
      if (!pendencias.has(pendencia.oQueFalta)) pendencias.set(pendencia.oQueFalta, pendencia)
    // Passes on just the notices whose place begins with Parâmetros, and drops those that come
    // from reposição, which this comparison switches off.
    for (const { texto, onde, origem } of resultado.avisos)
      if (origem !== 'reposicao' && onde?.startsWith('Parâmetros')) avisosDosParametros.add(texto)
    return resultado.completo ? resultado.linhas : []
  }

  const opcoes = [...new Set(escalas.filter(tipo => typeof tipo === 'string' && tipo.trim()))].map(tipo => {
    const encaixe = encaixeDaEscala(tipo, posto, regras, parametros)
    // Also runs for a scale that doesn't fit, with 0 holders; the division below isn't reached
    // then, as turnos is empty. With 5 people and a shift holding 2 of the 4 holders, that shift
    // is priced for 2.5.
    const quadro = quadroDoPosto(encaixe, parametros, regras)
    // O que se compra para o posto inteiro reparte-se pelas pessoas do turno, como na proposta.
    const linhas = encaixe.turnos.flatMap(turno =>
      precificarTurno(tipo, turno, (quadro.pessoas * turno.titulares) / encaixe.titulares),
    )
    // One unpriced shift is enough to leave the scale without a price, since a total over the
    // remaining shifts would look cheaper than the post is.
    return encaixe.cabe && linhas.length === encaixe.turnos.length
      ? comPreco(encaixe, linhas, quadro)
      : semPreco(encaixe)
  })
  // Compares cost and not price. On a tie the earlier scale stays, because of the <=.
  const barata = opcoes
    .filter(({ comparavel, custoMensalCentavos }) => comparavel && custoMensalCentavos !== null)
    .reduce<OpcaoDeEscala | null>(
      (menor, opcao) => (menor && menor.custoMensalCentavos! <= opcao.custoMensalCentavos! ? menor : opcao),
      null,
    )
  const porque = opcoes.flatMap(opcao =>
    barata && opcao !== barata && opcao.custoMensalCentavos !== null
      ? {
          tipo: opcao.tipo,
          diferencaCentavos: opcao.custoMensalCentavos - barata.custoMensalCentavos!,
          motivos: motivosDaDiferenca(opcao, barata),
        }
      : [],
  )
  return {
    escalas: opcoes,
    maisBarata: barata?.tipo ?? null,
    porque,
    pendencias: [...pendencias.values()],
    avisosDosParametros: [...avisosDosParametros],
  }
}
