/*
 * Checks the benefit rules that come from conventions, from postos and from profiles, and turns
 * them into values the calculation can use. Bad data does not throw: the rule, line or field is
 * left out and a Portuguese sentence says so. Convention rules are checked one by one, and a posto
 * line may raise their value but not lower it. Profile rules are read field by field, then shaped
 * by regraDoPerfil like a convention rule, so both kinds can follow the same path.
 */
import { categoriaValida } from '@/cadastro/cargos/categorias'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import type {
  PerfilBeneficio,
  PoliticaBeneficio,
  RegraBeneficio,
  RegrasDoPerfil,
  TipoDeVale,
  ValorAcimaDaConvencao,
} from '../tipos'

export const UNIDADES = { plantao: 'plantão', dia: 'dia', mes: 'mês' }

/**
 * Anything but an array counts as an empty list. An empty slot becomes an empty object, so the
 * checks can destructure it and refuse it with a message instead of throwing. The result is a new
 * array, so sorting it later leaves the stored one alone.
 */
const listaDe = <T>(lista: readonly T[] | null | undefined): T[] =>
  Array.isArray(lista) ? lista.map(item => item ?? {}) : []

function problemaNaRegra({ valorCentavos, unidade, tipo, desconto }: RegraBeneficio): string | null {
  if (!Number.isInteger(valorCentavos) || valorCentavos <= 0)
    return `o valor ("${valorCentavos}") não é um número de centavos`
  // hasOwn accepts just the keys of UNIDADES itself; the "in" operator would also let inherited
  // names such as "toString" through.
  if (!Object.hasOwn(UNIDADES, unidade)) return `unidade "${unidade}" desconhecida (plantão, dia ou mês)`
  if (tipo !== 'VR' && tipo !== 'VA') return `tipo "${tipo}" desconhecido (VR ou VA)`
  // A missing discount counts as 0% and passes; a percentage stored as text is refused.
  const percentual = desconto?.percentual ?? 0
  return typeof percentual === 'number' && percentual >= 0 && percentual <= 100
    ? null
    : `o desconto ("${percentual}") não é um percentual`
}

export function conferirRegrasDeAlimentacao(politica: PoliticaBeneficio) {
  const regras: RegraBeneficio[] = []
  const recusadas: string[] = []
  for (const regra of listaDe(politica.alimentacao)) {
    const problema = problemaNaRegra(regra)
    if (problema)
      recusadas.push(`"${regra.nome || regra.id || '?'}" de ${politica.nome}: ${problema} — a regra não foi aplicada.`)
    else regras.push(regra)
  }
  return { regras, recusadas }
}

/** O acordo vale mesmo pagando menos: isto só avisa. */
export function acordoAbaixoDaConvencao(acordo: PoliticaBeneficio, convencao: PoliticaBeneficio): string[] {
  const daConvencao = conferirRegrasDeAlimentacao(convencao).regras
  return conferirRegrasDeAlimentacao(acordo).regras.flatMap(({ tipo, unidade, valorCentavos }) => {
    // Only the same vale in the same unit can be compared: a value per plantão says nothing about
    // one per day. An acordo of 2500 against a convention of 3000 gives the notice; equal values
    // give none.
    const igual = daConvencao.find(regra => regra.tipo === tipo && regra.unidade === unidade)
    return igual && valorCentavos < igual.valorCentavos
      ? `${acordo.nome}: o acordo dá ${formatarCentavos(valorCentavos)} de ${tipo} por ${UNIDADES[unidade]}, MENOS que a convenção (${convencao.nome}: ${formatarCentavos(igual.valorCentavos)}). O acordo prevalece mesmo menor (CLT art. 620) — confira no texto do acordo se é isso mesmo.`
      : []
  })
}

export function percentualDoDesconto(desconto: RegraBeneficio['desconto']): { pct: number; aviso: string | null } {
  // The percentage is held between 0 and 100, so a stored 120 becomes a ceiling of 100.
  const teto = Math.min(100, Math.max(0, desconto?.percentual ?? 0))
  const escolhido = desconto?.aplicadoPct
  // Only the "ate" mode leaves room for a choice; otherwise, or with nothing chosen, the full
  // percentage applies. With a ceiling of 20, a choice of 10 gives 10, 25 gives 20 with a notice,
  // and -5 gives 0 with a notice.
  if (desconto?.modo !== 'ate' || escolhido === undefined || escolhido === null) return { pct: teto, aviso: null }
  if (!Number.isFinite(escolhido))
    return {
      pct: teto,
      aviso: `o desconto escolhido ("${escolhido}") não é um percentual — valeu ${percentualEmTexto(teto)}`,
    }
  const oEscolhido = `o desconto escolhido (${percentualEmTexto(escolhido)})`
  if (escolhido < 0) return { pct: 0, aviso: `${oEscolhido} é negativo — valeu 0%` }
  if (escolhido <= teto) return { pct: escolhido, aviso: null }
  return {
    pct: teto,
    aviso: `${oEscolhido} passa do teto da convenção — valeu ${percentualEmTexto(teto)} (${desconto.clausula})`,
  }
}

/**
 * In centavos, and inclusive: 50,000 passes and 50,001 is refused.
 */
const TETO_POR_VALE = 50_000
const VEZES_QUE_PARECEM_ERRO = 10

function problemaNoValorDoPosto(linha: ValorAcimaDaConvencao): string | null {
  const { valorCentavos, motivo, tipo, categoria, vigenteDe, vigenteAte } = linha
  if (!Number.isInteger(valorCentavos) || valorCentavos <= 0)
    return `o valor ("${valorCentavos}") não é um número de centavos`
  if (valorCentavos > TETO_POR_VALE)
    return `o valor (${formatarCentavos(valorCentavos)}) passa de ${formatarCentavos(TETO_POR_VALE)} por vale — confira a digitação`
  if (motivo !== 'contrato' && motivo !== 'liberalidade')
    return `o motivo "${motivo}" não é "exigência do contrato" nem "liberalidade"`
  if (tipo !== 'VR' && tipo !== 'VA') return `o tipo "${tipo}" não é VR nem VA`
  if (!categoriaValida(categoria)) return `a categoria "${categoria}" é desconhecida`
  if (!ehDiaIso(vigenteDe)) return `o início ("${vigenteDe}") não é uma data`
  // No end means the line stays open. Both days are ISO text by this point, so comparing them as
  // strings follows the calendar; an end equal to the start is accepted.
  return vigenteAte && (!ehDiaIso(vigenteAte) || vigenteAte < vigenteDe)
    ? `o fim ("${vigenteAte}") não é uma data ou vem antes do início`
    : null
}

const valoresAcimaDaConvencao = (
  linhas: readonly ValorAcimaDaConvencao[] | undefined,
  avisos: string[] = [],
): ValorAcimaDaConvencao[] =>
  listaDe(linhas).filter(linha => {
    // A refused line leaves the list before any lookup, so the days it meant to cover fall back to
    // the convention.
    const problema = problemaNoValorDoPosto(linha)
    if (problema) avisos.push(`Valor do posto acima da convenção recusado: ${problema} — valeu o da convenção.`)
    return !problema
  })

export type ValorNoPosto = (
  categoria: string | null,
  regra: RegraBeneficio,
  dia: Dia,
) => { valor: number; acima: ValorAcimaDaConvencao | null }

/** O valor de um vale no posto: o da convenção, ou o maior que o posto paga. */
export function valoresDoPosto(linhas: readonly ValorAcimaDaConvencao[] | undefined, avisos: string[]): ValorNoPosto {
  // Newest start first, so that the lookup takes the most recent line when two overlap. With open
  // lines from 2024-01-01 and 2024-03-01, 2024-03-10 uses the second and 2024-02-10 the first. The
  // sort calls localeCompare on vigenteDe, which the filter has already confirmed to be a date.
  const doPosto = valoresAcimaDaConvencao(linhas, avisos).sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))
  return function valorNoPosto(categoria, { tipo, valorCentavos: valor, clausula }, dia) {
    // Both ends of the period are included. Only the first match is used: if its value is not
    // accepted below, an older overlapping line is not tried.
    const linha = doPosto.find(
      l => l.categoria === categoria && l.tipo === tipo && l.vigenteDe <= dia && (!l.vigenteAte || dia <= l.vigenteAte),
    )
    if (!linha) return { valor, acima: null }
    // Strictly more than ten times. Against a convention of 3000, a line of 3500 or 30,000 is
    // paid, 30,001 is taken for a typing error, and 3000 or less keeps the convention value.
    const pareceErro = linha.valorCentavos > valor * VEZES_QUE_PARECEM_ERRO
    if (linha.valorCentavos > valor && !pareceErro) return { valor: linha.valorCentavos, acima: linha }
    const pede = `O posto pede ${formatarCentavos(linha.valorCentavos)} de ${tipo}`
    // The notice goes into the array the caller handed to valoresDoPosto, once for each call that
    // gets here, so asking day by day repeats it.
    avisos.push(
      pareceErro
        ? `${pede}, mais de ${VEZES_QUE_PARECEM_ERRO} vezes o da convenção (${formatarCentavos(valor)}) — parece dígito a mais; valeu o da convenção até alguém conferir.`
        : `${pede}, que não passa do valor da convenção (${formatarCentavos(valor)}, ${clausula}) — vale o da convenção, que é o mínimo.`,
    )
    return { valor, acima: null }
  }
}

export const ROTULO_DA_ABA = 'Parâmetros DP → aba "Benefícios (VR / VA / VT)"'
export const REFERENCIA_DAS_REGRAS = 'regras do vale do perfil'

/**
 * The last item tells what zero means. For the tolerance it is a real value and is kept; for the
 * other two it means the rule is off and is skipped without a notice.
 */
const MINUTOS: readonly [campo: keyof RegrasDoPerfil, teto: number, aceitaZero: boolean][] = [
  ['jornadaMinimaMin', 1440, false],
  ['valeExtraAcimaDeMin', 1440, false],
  ['valeExtraToleranciaMin', 240, true],
]
const MARCAS = ['refeitorioDispensa', 'reservaLiberadaSemVale', 'vaMensalProporcional'] as const

export interface RegrasLidas {
  ativas: RegrasDoPerfil | null
  /** Uma frase por regra ligada. */
  ligadas: string[]
  avisos: string[]
}

/** As regras do vale que o perfil tem, como as de uma convenção. */
export function regrasDoPerfil(perfil: PerfilBeneficio): RegrasLidas {
  // Read as unknown because the stored shape is not taken for granted; each field is checked
  // before it enters regras.
  const guardadas: unknown = perfil.regras
  const avisos: string[] = []
  if (guardadas === undefined || guardadas === null) return { ativas: null, ligadas: [], avisos }
  if (typeof guardadas !== 'object' || Array.isArray(guardadas)) {
    avisos.push(
      `As regras do perfil "${perfil.nome}" ("${guardadas}") não são uma lista de regras — foram ignoradas; o vale conta todo dia trabalhado.`,
    )
    return { ativas: null, ligadas: [], avisos }
  }
  const regras: RegrasDoPerfil = {}
  // Drops one field only; the other rules of the profile still apply.
  const recusar = (campo: string, razao: string) =>
    avisos.push(
      `Regras do perfil "${perfil.nome}": "${campo}" (${razao}) foi ignorada — confira em ${ROTULO_DA_ABA} → perfil "${perfil.nome}" → "Regras do vale (como na convenção)".`,
    )
  const cruas = guardadas as Record<string, unknown>
  for (const [campo, teto, aceitaZero] of MINUTOS) {
    const valor = cruas[campo]
    // A field left blank is simply not set, so it gets no notice.
    if (valor === undefined || valor === null || valor === '') continue
    // Numbers stored as text are refused, not converted: "360" gives a notice and no rule.
    if (typeof valor !== 'number' || !Number.isFinite(valor)) recusar(campo, `"${valor}" não é um número de minutos`)
    else if (valor < 0 || valor > teto) recusar(campo, `${valor} minutos está fora de 0 a ${teto}`)
    else if (valor > 0 || aceitaZero) Object.assign(regras, { [campo]: Math.round(valor) })
  }
  for (const campo of MARCAS) {
    const valor = cruas[campo]
    // An explicit false is valid and means the same as a missing mark, so only true is stored.
    if (valor !== undefined && valor !== null && typeof valor !== 'boolean') recusar(campo, `"${valor}" não é sim/não`)
    else if (valor === true) regras[campo] = true
  }

  // The proportional VA needs a positive VA value that is not per day; a missing unit counts as
  // monthly here. This runs before the phrases are built, so a removed mark is not listed among
  // ligadas.
  if (regras.vaMensalProporcional && !((perfil.vaValorCentavos ?? 0) > 0 && perfil.vaUnidade !== 'dia')) {
    delete regras.vaMensalProporcional
    avisos.push(
      `Regras do perfil "${perfil.nome}": "VA mensal proporcional" está marcada, mas o perfil não tem VA por mês — não age.`,
    )
  }
  const { jornadaMinimaMin: minima, valeExtraAcimaDeMin: extra } = regras
  // This only warns, and both rules stay active. With a short day of 360 minutes, an extra vale
  // from 360 gets the notice and one from 361 does not.
  if (minima && extra && extra <= minima)
    avisos.push(
      `Regras do perfil "${perfil.nome}": o vale a mais começa em ${duracaoEmHoras(extra)}, que não passa do dia curto (${duracaoEmHoras(minima)}) — as duas regras se contradizem; confira o perfil.`,
    )
  // A tolerance means nothing without the extra vale it belongs to, so it is removed along with
  // it.
  if (!extra) delete regras.valeExtraToleranciaMin
  const { valeExtraToleranciaMin: tolerancia } = regras
  // Rules that are off leave undefined, zero or false in the list, and the filter keeps the
  // phrases. The tolerance is compared with undefined so that a tolerance of 0 is still shown.
  const ligadas = [
    minima && `dia de até ${duracaoEmHoras(minima)} não dá vale`,
    extra &&
      `acima de ${duracaoEmHoras(extra)}, um vale a mais${tolerancia === undefined ? '' : ` (tolerância de ${tolerancia} min)`}`,
    regras.refeitorioDispensa && 'refeição no posto dispensa o vale',
    regras.reservaLiberadaSemVale && 'reserva liberada sem vale',
    regras.vaMensalProporcional && 'VA mensal proporcional',
  ].filter(frase => typeof frase === 'string')
  // With no rule on, ativas is null instead of an empty object; regraDoPerfil accepts that and
  // fills its limits with null.
  return { ativas: ligadas.length ? regras : null, ligadas, avisos }
}

/** Do vale que se conta por dia. */
export const regraDoPerfil = (
  perfil: PerfilBeneficio,
  tipo: TipoDeVale,
  { valorCentavos, descontoPct }: { valorCentavos: number; descontoPct: number },
  regras: RegrasDoPerfil | null,
): RegraBeneficio => ({
  id: `perfil-${tipo}`,
  tipo,
  nome: `${tipo} do perfil`,
  valorCentavos,
  unidade: 'dia',
  clausula: `perfil "${perfil.nome}"`,
  jornadaMinimaMin: regras?.jornadaMinimaMin ?? null,
  jornadaMinimaClausula: REFERENCIA_DAS_REGRAS,
  valeExtraAcimaDeMin: regras?.valeExtraAcimaDeMin ?? null,
  valeExtraClausula: REFERENCIA_DAS_REGRAS,
  valeExtraToleranciaMin: regras?.valeExtraToleranciaMin ?? null,
  refeitorioDoTomador: regras?.refeitorioDispensa ? 'dispensa' : null,
  refeitorioClausula: REFERENCIA_DAS_REGRAS,
  valeExtraToleranciaClausula: REFERENCIA_DAS_REGRAS,
  reservaLiberadaSemVale: regras?.reservaLiberadaSemVale === true,
  reservaLiberadaClausula: REFERENCIA_DAS_REGRAS,
  desconto: { modo: 'fixo', percentual: descontoPct, arredondamento: 'comercial', clausula: REFERENCIA_DAS_REGRAS },
})
