/*
 * Puts a monthly price on each post of a proposal and on the contract's equipment.
 * precificarPostos finds the cargo, turns whatever blocks a price into a pendência and hands the
 * rest to precificarItem, which builds the unit price in layers: salary, additions for the shift,
 * charges, insumos, replacement and then sobreOCusto. The order matters, since each layer is a
 * percentage of the ones before it. A Contexto travels through the helpers with the parameters,
 * the remembered taxes and the function that collects warnings. The equipment is priced last,
 * because its tax depends on the lines already made.
 */
import { acharCargo, procurarCargo } from '@/cadastro/cargos'
import type { Cargo } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { hoje } from '@/data/calendario/fuso'
import { lembrando } from '@/data/texto/lembrando'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import { type FamiliaDoCargo, familiaDoCargo } from '@/faturamento/tributos/familias'
import { comCasas } from '@/faturamento/tributos/parametrosDosTributos'
import type { TributosDoRegime } from '@/faturamento/tributos/tributosDoRegime'
import { adicionaisDeRisco, comSalarioMinimoEstimado, parametrosDeRisco } from '@/folha/adicionais/adicionaisDeRisco'
import { normalizarParametrosNoturno, valorDoAdicionalNoturno } from '@/folha/adicionais/adicionalNoturno'
import { PERCENTUAL_MINIMO_HORA_EXTRA } from '@/folha/adicionais/horaExtra'
import type { Insumo, ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { dimensionarPosto } from './dimensionamento'
import { divisorNaData, ROTULO_DO_DIVISOR } from './divisor'
import { totalDosEncargos } from './encargosGrupos'
import { custoDaEstrutura } from './estrutura'
import { duracaoDoTurno, minutosNoturnosDoTurno } from './horas'
import { PRECIFICACAO_PADRAO, regimeDoPreco, tributosNoPreco } from './parametros'
import { PARTES_DO_PRECO } from './partesDoPreco'
import { coberturaDoPosto, custoDoInsumo, emPessoas, positivo } from './precoPosto'
import type {
  Armamento,
  AvisoDoPreco,
  DetalheDoPreco,
  EstruturaNoPreco,
  ItemDaProposta,
  LinhaDoPreco,
  PendenciaDoPreco,
  ResultadoDoPreco,
} from './tipos'

/**
 * Recognises transport by the insumo's name, as the user may have written it. It has no g flag, so
 * test keeps no position between calls and the constant can be shared.
 */
export const TRANSPORTE = /transp|vale.?trans|\bvt\b/i
const TRANSPORTE_PADRAO = PRECIFICACAO_PADRAO.insumos.find(({ nome }) => TRANSPORTE.test(nome))!
const CARGOS_E_SALARIOS = 'Administração → Cargos, Setores & Grupos (Cargos e salário base)'
/**
 * Keeps the divisor 100 - pct in sobreOCusto at 1 or more.
 */
const TRIBUTO_MAXIMO_PCT = 99

const porCento = (centavos: number, pct: number): number => Math.round((centavos * pct) / 100)

/**
 * Only the parameters are replaced when a function has rules of its own; the warnings still go to
 * the same collection.
 */
interface Contexto {
  parametros: ParametrosDoPreco
  baseLegal: BaseParaCalculo
  /** Lidos na Base uma vez só para cada família. */
  tributosDa: (familia: FamiliaDoCargo) => TributosDoRegime
  avisar: (aviso: AvisoDoPreco) => void
}

/**
 * Anything other than the two known values, including a missing one, is priced as unarmed.
 */
const lerArmamento = (armamento: unknown): Armamento =>
  armamento === 'armado' || armamento === 'nao-letal' ? armamento : 'desarmado'

const ROTULO_DO_ARMAMENTO: Readonly<Record<Armamento, string>> = {
  desarmado: '',
  'nao-letal': 'Armamento não letal',
  armado: 'Armamento',
}

function risco(item: ItemDaProposta, salarioCentavos: number, { parametros, baseLegal, avisar }: Contexto): number {
  const insalubridadePct = positivo(item.insalubridadePct)
  // With neither risk there is nothing to look up, so the legal rules are not read.
  if (!insalubridadePct && !item.periculosidade) return 0
  const dia = parametros.diaDaProposta ?? hoje()
  // The order of the spread matters: the periculosidade rate of the price parameters replaces the
  // one that comes with the risk rules.
  const regras = {
    ...parametrosDeRisco(comSalarioMinimoEstimado(parametros, dia, baseLegal).risco, dia, baseLegal),
    percentualPericulosidade: positivo(parametros.periculosidadePct),
  }
  const { total, baseInsalubridadeCentavos, cortadoPorCumulacao } = adicionaisDeRisco(
    {
      salarioCentavos,
      pisoCargoCentavos: salarioCentavos,
      insalubridadePct,
      temPericulosidade: !!item.periculosidade,
      opcaoDoEmpregado: null,
      outrasParcelasCentavos: 0,
    },
    regras,
  )
  // A rate with no base would otherwise disappear from the price without a trace.
  if (insalubridadePct && !baseInsalubridadeCentavos)
    avisar({
      texto: `A insalubridade de "${item.cargo}" ficou fora do preço: falta a base dela.`,
      onde: 'Parâmetros DP → Insalubridade e periculosidade',
    })
  if (cortadoPorCumulacao)
    avisar({
      texto: `"${item.cargo}" tem insalubridade e periculosidade: o preço conta só a maior (CLT, art. 193, § 2º).`,
    })
  return total
}

/**
 * intervaloCentavos travels with these values but is not part of adicionaisCentavos: it enters the
 * price as an insumo, so charges do not fall on it.
 */
type Adicionais = Pick<
  DetalheDoPreco,
  'adicionaisCentavos' | 'noturnoCentavos' | 'extrasCentavos' | 'dsrCentavos' | 'feriadoCentavos' | 'intervaloCentavos'
>

function adicionais(
  item: ItemDaProposta,
  salarioCentavos: number,
  noitesPorMes: number,
  contexto: Contexto,
): Adicionais {
  const { parametros, avisar } = contexto
  const { divisor, aviso } = divisorNaData(item.jornada, parametros)
  if (aviso) avisar({ texto: aviso, onde: `Parâmetros → "${ROTULO_DO_DIVISOR}"` })
  // Without both times the night minutes come out as 0 and the calculation goes on, so the warning
  // is the only sign that something is absent.
  if (duracaoDoTurno(item.horaInicio, item.horaFim) === null)
    avisar({
      texto: `"${item.cargo}" está sem o horário: o preço não conta adicional noturno.`,
      onde: 'Postos da proposta',
    })
  const riscoCentavos = risco(item, salarioCentavos, contexto)
  // Night work, overtime and holidays are paid on the salary already increased by the risk
  // addition, so risco has to run first.
  const base = salarioCentavos + riscoCentavos
  const noturno = normalizarParametrosNoturno(parametros.noturno)
  // noitesPorMes may be a fraction: it is the days one person works times that person's share of
  // the shift. On a 24-hour post held by two people a day, each carries half of the night minutes.
  const minutos = Math.round(minutosNoturnosDoTurno(item.horaInicio, item.horaFim, noturno) * noitesPorMes)
  // One rounding at the end, instead of rounding the hourly rate first. With a base of 220,000
  // cents, divisor 220, 10 hours and 100%, the result is 10,000 cents.
  const horas = (quantas: number | undefined, pct: number) =>
    Math.round((base * positivo(quantas) * pct) / (100 * divisor))
  const comAcrescimo = 100 + PERCENTUAL_MINIMO_HORA_EXTRA
  // The divisor of the scale replaces the one in the night parameters, so night hours and overtime
  // start from the same hourly rate.
  const noturnoCentavos = valorDoAdicionalNoturno(minutos, base, { ...noturno, divisorHoras: divisor })
  const extrasCentavos = horas(item.horasExtrasMes, comAcrescimo)
  // A factor that was not given is worth 100%, a single extra payment of the hour; an explicit 0
  // is kept.
  const feriadoCentavos = horas(item.feriadoHorasMes, positivo(item.feriadoFatorPct ?? 100))
  // The reflex falls on night work and overtime only: 16.67% of 30,000 cents is 5,001. Holiday
  // hours and the paid interval stay out.
  const dsrCentavos = porCento(noturnoCentavos + extrasCentavos, positivo(parametros.reflexoDsrPct))
  return {
    noturnoCentavos,
    extrasCentavos,
    dsrCentavos,
    feriadoCentavos,
    intervaloCentavos: horas(item.intervaloIndenizadoHorasMes, comAcrescimo),
    adicionaisCentavos: riscoCentavos + noturnoCentavos + extrasCentavos + dsrCentavos + feriadoCentavos,
  }
}

/**
 * What insumosDaPessoa needs about one person: pessoasPorPosto divides the costs of the post, and
 * diasPorPessoa replaces the days in the parameters.
 */
interface Pessoa {
  salarioCentavos: number
  pessoasPorPosto: number
  diasPorPessoa: number
  intervaloCentavos: number
}

/** A passagem do posto vale no lugar da dos parâmetros, também quando lá não há nenhuma. */
function comOTransporte(insumos: readonly Insumo[], vtDiaCentavos: number): readonly Insumo[] {
  if (!vtDiaCentavos) return insumos
  const outros = insumos.filter(({ nome }) => !TRANSPORTE.test(nome))
  const transporte = insumos.find(({ nome }) => TRANSPORTE.test(nome)) ?? TRANSPORTE_PADRAO
  // At least one day is kept because insumosDaPessoa swaps in the days of the scale only when dias
  // is not zero; with 0, the fare would vanish from the price.
  return [...outros, { ...transporte, valorDiaCentavos: vtDiaCentavos, dias: transporte.dias || 1 }]
}

/** De uma pessoa; o que é do posto inteiro se divide pelas que estão nele. */
function insumosDaPessoa(
  item: ItemDaProposta,
  pessoa: Pessoa,
  { parametros, avisar }: Contexto,
): LinhaDoPreco['insumos'] {
  const { salarioCentavos, pessoasPorPosto, diasPorPessoa, intervaloCentavos } = pessoa
  const armamento = lerArmamento(item.armamento)
  const { desarmado, naoLetal, armado } = parametros.custoArmamento
  // The item writes 'nao-letal' and the parameters naoLetal; this object joins the two spellings.
  const doArmamento = { desarmado, 'nao-letal': naoLetal, armado }[armamento]
  const insumos = comOTransporte(parametros.insumos, positivo(item.vtDiaCentavos)).map(insumo => {
    // An insumo charged by the day takes the days this scale works, in place of the saved 22, for
    // example. One without days remains a monthly value.
    const daEscala = { ...insumo, dias: insumo.dias && diasPorPessoa }
    const { brutoCentavos, liquidoCentavos } = custoDoInsumo(daEscala, 1, salarioCentavos)
    // Tests the gross value: an insumo fully covered by the employee's share has a net of zero, is
    // dropped further down and raises no warning.
    if (!brutoCentavos && insumo.nome?.trim())
      avisar({
        texto: `"${insumo.nome.trim()}" está sem valor, e fica fora do preço. Se a empresa não o dá, tire-o da lista.`,
        onde: 'Parâmetros comerciais → Insumos e benefícios',
      })
    // A cost of the post is shared by the people in it: R$ 420 over 4.2 people is R$ 100 each, and
    // multiplying by the headcount later brings the full amount back.
    return {
      nome: insumo.nome,
      centavos: insumo.por === 'pessoa' ? liquidoCentavos : Math.round(liquidoCentavos / pessoasPorPosto),
    }
  })
  // Weapons and the paid interval join the list as insumos, and lines worth zero are then removed,
  // so the printed breakdown shows only what is charged.
  return [
    ...insumos,
    { nome: ROTULO_DO_ARMAMENTO[armamento] || 'Equipamento do posto', centavos: inteiroPositivo(doArmamento) },
    { nome: 'Intervalo pago', centavos: intervaloCentavos },
  ].filter(({ centavos }) => centavos > 0)
}

/** O que se soma ao custo: administração, lucro e, por dentro do preço, os tributos. */
export function sobreOCusto(
  custoCentavos: number,
  { cascata, taxaUnicaPct }: Pick<ParametrosDoPreco, 'cascata' | 'taxaUnicaPct'>,
  tributoPct: number,
): Pick<DetalheDoPreco, 'administracaoCentavos' | 'lucroCentavos' | 'impostoCentavos'> {
  const administracao = positivo(cascata.administracao)
  const lucro = positivo(cascata.lucro)
  let administracaoCentavos = porCento(custoCentavos, administracao)
  // Profit falls on cost plus administration: with 6% and 8% over 100,000 cents, administration is
  // 6,000 and profit is 8% of 106,000, or 8,480.
  let lucroCentavos = porCento(custoCentavos + administracaoCentavos, lucro)
  // Only null or undefined means there is no single rate. A rate of 0 does count, and leaves the
  // price without administration or profit.
  if (taxaUnicaPct !== null && taxaUnicaPct !== undefined) {
    // A taxa única traz o lucro dentro: reparte-se como a cascata o faria.
    const total = porCento(custoCentavos, positivo(taxaUnicaPct))
    // With a single rate of 14% over 100,000 cents and a 6 and 8 cascade, the 14,000 splits into
    // 8,000 of profit and 6,000 of administration. If both cascade rates are zero there is no
    // proportion to follow, and administration takes it all.
    lucroCentavos = administracao + lucro ? Math.round((total * lucro) / (administracao + lucro)) : 0
    administracaoCentavos = total - lucroCentavos
  }
  const semTributo = custoCentavos + administracaoCentavos + lucroCentavos
  const pct = Math.min(TRIBUTO_MAXIMO_PCT, positivo(tributoPct))
  // The tax is a percentage of the final price, not of the cost, hence the division by 100 - pct.
  // On 100,000 cents at 14.25% it is 16,618, which is 14.25% of the resulting 116,618.
  return { administracaoCentavos, lucroCentavos, impostoCentavos: Math.round((semTributo * pct) / (100 - pct)) }
}

/**
 * The calculated rate depends on the family of the cargo, so two lines of one proposal can carry
 * different taxes; the fixed rate is the same for any cargo name.
 */
const tributoDaFuncao = (cargo: string, { parametros, tributosDa }: Contexto): number =>
  parametros.modoTributo === 'calculado' ? tributosDa(familiaDoCargo(cargo)).totalPct : parametros.tributoPct

const SEM_ALIQUOTA: PendenciaDoPreco = {
  oQueFalta: 'A alíquota do Simples Nacional deste ano ainda não está na tabela: o preço sairia sem imposto.',
  onde: 'Use um percentual para tudo, em Tributos, na proposta ou nos Parâmetros comerciais.',
}

/** O regime cobra, e ainda não se sabe quanto. */
const semAliquota = (cargo: string, { parametros, tributosDa }: Contexto): boolean =>
  parametros.modoTributo === 'calculado' && !tributosDa(familiaDoCargo(cargo)).parcelas.length

/** Só se explicam as pessoas que saíram da escala: as outras, alguém as pediu. */
const porqueDasPessoas = ({ coberturaNasPessoas, jornada }: ItemDaProposta, pessoas: number): string =>
  coberturaNasPessoas
    ? `${emPessoas(pessoas)} ${pessoas === 1 ? 'pessoa' : 'pessoas'} na escala ${jornada}, já com quem cobre férias e faltas.`
    : ''

/**
 * Prices one item that oQueFalta has already accepted. There are two ways in: with modo 'pessoas'
 * the quantity is the headcount itself, otherwise it is a number of posts and the headcount comes
 * from the scale.
 */
function precificarItem(item: ItemDaProposta, salarioCentavos: number, contexto: Contexto): LinhaDoPreco {
  const { parametros, avisar } = contexto
  const quantidade = comCasas(positivo(item.quantidade), 2)
  const emPessoasDadas = item.modo === 'pessoas'
  const { titulares, diasPorPessoa, parteDoTurno } = dimensionarPosto(item, parametros.diaDaJornada)
  // The coverage is worked out in both modes, but for different ends: for posts it gives the
  // headcount and the explanation, while for given people only its fractions are used, in the
  // replacement below.
  const cobertura = coberturaDoPosto(emPessoasDadas ? quantidade : comCasas(titulares * quantidade, 2), {
    feriasPct: parametros.coberturaFeriasPct,
    absenteismoPct: parametros.coberturaAbsenteismoPct,
    treinamentoPct: parametros.coberturaTreinamentoPct,
  })
  const pessoas = emPessoasDadas ? quantidade : comCasas(cobertura.pessoas, 2)
  // Replacement is paid once, by one of two routes: inside the headcount, or as a separate amount
  // on top of people who do not include it yet. An item that declares its coverage never gets the
  // second.
  const somaAReposicao = emPessoasDadas && parametros.reposicaoNoModoPessoas && !item.coberturaNasPessoas
  const coberturaNasPessoas = !emPessoasDadas || !!item.coberturaNasPessoas

  // Night work is counted per person, not per post, so the days of the scale are reduced to the
  // part of the shift that one person covers.
  const daJornada = adicionais(item, salarioCentavos, diasPorPessoa * parteDoTurno, contexto)
  const remuneracaoUnitariaCentavos = salarioCentavos + daJornada.adicionaisCentavos
  // By either route the substitutes are already being paid, so the replacement lines of the
  // charges are left out to avoid billing them twice.
  const encargosPct = totalDosEncargos(parametros.encargos, {
    simplesNacional: regimeDoPreco(parametros) === 'simples',
    coberturaNasPessoas: coberturaNasPessoas || somaAReposicao,
  })
  const encargosCentavos = porCento(remuneracaoUnitariaCentavos, encargosPct)
  const { intervaloCentavos } = daJornada
  // Two posts that need 8.4 people have 4.2 in each. With given people, the whole group is treated
  // as a single post.
  const pessoasPorPosto = emPessoasDadas ? pessoas : pessoas / quantidade
  const pessoa = { salarioCentavos, pessoasPorPosto, diasPorPessoa, intervaloCentavos }
  const insumos = insumosDaPessoa(item, pessoa, contexto)
  const insumosCentavos = insumos.reduce((soma, { centavos }) => soma + centavos, 0)
  const semReposicao = remuneracaoUnitariaCentavos + encargosCentavos + insumosCentavos
  const fracao = cobertura.adicionais.reduce((soma, adicional) => soma + adicional.fracao, 0)
  // A substitute costs the same as the person replaced, so the fraction falls on pay, charges and
  // insumos together: 500,000 cents with fractions adding to 0.1333 give 66,650.
  const reposicaoCentavos = somaAReposicao ? Math.round(semReposicao * fracao) : 0
  if (reposicaoCentavos)
    avisar({
      texto: `O preço soma a reposição de férias e faltas às ${emPessoas(quantidade)} pessoas de "${item.cargo}".`,
      onde: 'Parâmetros → Cobertura',
      origem: 'reposicao',
    })
  // The taxes and margins come last because they fall on the full cost, replacement included.
  const detalhe: DetalheDoPreco = {
    salarioCentavos,
    ...daJornada,
    encargosCentavos,
    insumosCentavos,
    reposicaoCentavos,
    ...sobreOCusto(semReposicao + reposicaoCentavos, parametros, tributoDaFuncao(item.cargo, contexto)),
  }
  // Only the listed parts are summed. detalhe also holds night work, overtime and the interval as
  // separate fields, but those are already inside adicionais or insumos and would count twice.
  const precoUnitarioCentavos = PARTES_DO_PRECO.reduce((soma, parte) => soma + detalhe[`${parte}Centavos`], 0)
  return {
    cargo: item.cargo.trim(),
    jornada: item.jornada,
    turno: item.turno ?? '',
    armamento: lerArmamento(item.armamento),
    quantidade: pessoas,
    ...(!emPessoasDadas && { postos: quantidade }),
    dimensionamento: emPessoasDadas ? porqueDasPessoas(item, pessoas) : cobertura.explicacao,
    precoUnitarioCentavos,
    precoTotalCentavos: Math.round(precoUnitarioCentavos * pessoas),
    remuneracaoUnitariaCentavos,
    insumos,
    detalhe,
  }
}

/** O que impede de pôr preço no posto; nulo quando nada falta. */
function oQueFalta(item: ItemDaProposta, cargo: Cargo | undefined): PendenciaDoPreco | null {
  const nome = item.cargo?.trim()
  if (!nome) return { oQueFalta: 'Há um posto sem função.', onde: 'Postos da proposta' }
  // Only an explicit false makes a cargo inactive; one with no ativo field is accepted.
  if (!cargo || cargo.ativo === false)
    return { oQueFalta: `A função "${nome}" não está na tabela de cargos.`, onde: CARGOS_E_SALARIOS }
  // The checks go from the function to its salary and then to the quantity, and only the first
  // problem of each post is reported.
  if (!inteiroPositivo(cargo.salarioBaseCentavos))
    return { oQueFalta: `"${nome}" está sem salário base.`, onde: CARGOS_E_SALARIOS }
  if (!positivo(item.quantidade)) return { oQueFalta: `Falta a quantidade de "${nome}".`, onde: 'Postos da proposta' }
  return null
}

/**
 * Prices the equipment as an item of its own, with the same margins as the posts. No notice period
 * is passed, so custoDaEstrutura assumes 30 days.
 */
function precificarEstrutura(
  itens: readonly ItemDeEstrutura[],
  prazoMeses: number | undefined,
  linhas: readonly LinhaDoPreco[],
  contexto: Contexto,
): EstruturaNoPreco | undefined {
  const detalhe = custoDaEstrutura(itens, prazoMeses)
  // With no usable item the contract has no structure at all, and the field is left out of the
  // result.
  if (!detalhe.linhas.length) return undefined
  // Quando as funções não pagam o mesmo, o equipamento paga o maior: com menos, faltaria para algum posto.
  const tributos = linhas.map(({ cargo }) => tributoDaFuncao(cargo, contexto))
  // Math.max of an empty list is -Infinity, so a proposal with no priced line uses the rate of an
  // empty cargo name instead.
  const tributoPct = tributos.length ? Math.max(...tributos) : tributoDaFuncao('', contexto)
  const { custoMensalCentavos } = detalhe
  return { detalhe, custoMensalCentavos, ...sobreOCusto(custoMensalCentavos, contexto.parametros, tributoPct) }
}

interface Contrato {
  estrutura?: readonly ItemDeEstrutura[]
  prazoContratoMeses?: number
  /** O salário e as regras de cada função, quando não são os da empresa. */
  daFuncao?: (funcao: string) => Pick<Contexto, 'parametros'> & { cargos: readonly Cargo[] }
}

/** O preço do mês de cada posto e do contrato inteiro. Nunca lança: o que falta volta em `pendencias`. */
export function precificarPostos(
  itens: readonly ItemDaProposta[],
  cargos: readonly Cargo[],
  parametros: ParametrosDoPreco,
  { estrutura, prazoContratoMeses, daFuncao }: Contrato = {},
  baseLegal: BaseParaCalculo = fonteDaBase(),
): ResultadoDoPreco {
  const avisos = new Map<string, AvisoDoPreco>()
  // Keyed by their text, like the warnings: three posts with the same unknown function produce one
  // pendência.
  const pendencias = new Map<string, PendenciaDoPreco>()
  const contexto: Contexto = {
    parametros,
    baseLegal,
    tributosDa: lembrando(familia => tributosNoPreco(parametros, familia as FamiliaDoCargo, baseLegal)),
    // Many posts can raise the same warning; storing by text shows it once, in the place where it
    // first appeared.
    avisar: aviso => avisos.set(aviso.texto, aviso),
  }
  const procurar = procurarCargo(cargos)
  const linhas = itens.flatMap(item => {
    // When the function has its own table, both its salary and its parameters come from there; the
    // company's table is not tried as a second chance.
    const propria = daFuncao?.(item.cargo)
    const cargo = propria ? acharCargo(propria.cargos, item.cargo) : procurar(item.cargo)
    const falta = oQueFalta(item, cargo)
    if (falta) pendencias.set(falta.oQueFalta, falta)
    // A post with a pendência yields no line, but the others are still priced, so one gap does not
    // empty the proposal.
    if (falta) return []
    const comAsRegras = propria ? { ...contexto, parametros: propria.parametros } : contexto
    // The cargo and its salary are certain to exist here, because oQueFalta returned null.
    return precificarItem(item, inteiroPositivo(cargo!.salarioBaseCentavos), comAsRegras)
  })
  // Unlike the other pendências, this one keeps the lines in the result: they exist, but the
  // proposal is marked incomplete because the tax is not in them.
  if (linhas.some(({ cargo }) => semAliquota(cargo, contexto))) pendencias.set(SEM_ALIQUOTA.oQueFalta, SEM_ALIQUOTA)
  const daEstrutura = precificarEstrutura(estrutura ?? [], prazoContratoMeses, linhas, contexto)
  for (const aviso of daEstrutura?.detalhe.avisos ?? []) contexto.avisar(aviso)
  // The sum of the same four amounts that partesDoPreco takes from the structure, so its parts
  // match the total.
  const estruturaCentavos = daEstrutura
    ? daEstrutura.custoMensalCentavos +
      daEstrutura.administracaoCentavos +
      daEstrutura.lucroCentavos +
      daEstrutura.impostoCentavos
    : 0
  // When completo is false, the total covers only what could be priced, so read the two together.
  return {
    linhas,
    completo: !pendencias.size,
    pessoas: comCasas(
      linhas.reduce((soma, { quantidade }) => soma + quantidade, 0),
      2,
    ),
    totalMensalCentavos: linhas.reduce((soma, linha) => soma + linha.precoTotalCentavos, estruturaCentavos),
    ...(daEstrutura && { estrutura: daEstrutura }),
    pendencias: [...pendencias.values()],
    avisos: [...avisos.values()],
  }
}
