import { categoriaValida } from '@/convencoes/categorias'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type {
  PerfilBeneficio,
  PoliticaBeneficio,
  RegraBeneficio,
  RegrasDoPerfil,
  TipoDeVale,
  ValorAcimaDaConvencao,
} from '../tipos'

const UNIDADES = new Set(['plantao', 'dia', 'mes'])

function problemaNaRegra({ valorCentavos, unidade, tipo, desconto }: RegraBeneficio): string | null {
  if (!Number.isInteger(valorCentavos) || valorCentavos <= 0)
    return `o valor ("${valorCentavos}") não é um número de centavos`
  if (!UNIDADES.has(unidade)) return `unidade "${unidade}" desconhecida (plantão, dia ou mês)`
  if (tipo !== 'VR' && tipo !== 'VA') return `tipo "${tipo}" desconhecido (VR ou VA)`
  const percentual = desconto?.percentual ?? 0
  return percentual >= 0 && percentual <= 100 ? null : `o desconto ("${percentual}") não é um percentual`
}

export function conferirRegrasDeAlimentacao(politica: PoliticaBeneficio) {
  const regras: RegraBeneficio[] = []
  const recusadas: string[] = []
  for (const regra of politica.alimentacao ?? []) {
    const problema = problemaNaRegra(regra)
    if (problema)
      recusadas.push(`"${regra.nome || regra.id || '?'}" de ${politica.nome}: ${problema} — a regra não foi aplicada.`)
    else regras.push(regra)
  }
  return { regras, recusadas }
}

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
  return vigenteAte && (!ehDiaIso(vigenteAte) || vigenteAte < vigenteDe)
    ? `o fim ("${vigenteAte}") não é uma data ou vem antes do início`
    : null
}

export const valoresAcimaDaConvencao = (
  linhas: readonly ValorAcimaDaConvencao[] | undefined,
  avisos: string[],
): ValorAcimaDaConvencao[] =>
  (linhas ?? []).filter(linha => {
    const problema = problemaNoValorDoPosto(linha)
    if (problema) avisos.push(`Valor do posto acima da convenção recusado: ${problema} — valeu o da convenção.`)
    return !problema
  })

/** O valor de um vale no posto: o da convenção, ou o maior que o posto paga. */
export function valorNoPosto(
  doPosto: readonly ValorAcimaDaConvencao[],
  categoria: string | null,
  regra: RegraBeneficio,
  dia: Dia,
  avisos: string[],
): { valor: number; acima: ValorAcimaDaConvencao | null } {
  const [linha] = doPosto
    .filter(
      l =>
        l.categoria === categoria &&
        l.tipo === regra.tipo &&
        l.vigenteDe <= dia &&
        (!l.vigenteAte || dia <= l.vigenteAte),
    )
    .sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))
  const valor = regra.valorCentavos
  if (!linha) return { valor, acima: null }
  const pedido = formatarCentavos(linha.valorCentavos)
  if (linha.valorCentavos > valor * VEZES_QUE_PARECEM_ERRO) {
    avisos.push(
      `O posto pede ${pedido} de ${regra.tipo}, mais de ${VEZES_QUE_PARECEM_ERRO} vezes o da convenção (${formatarCentavos(valor)}) — parece dígito a mais; valeu o da convenção até alguém conferir.`,
    )
    return { valor, acima: null }
  }
  if (linha.valorCentavos > valor) return { valor: linha.valorCentavos, acima: linha }
  avisos.push(
    `O posto pede ${pedido} de ${regra.tipo}, que não passa do valor da convenção (${formatarCentavos(valor)}, ${regra.clausula}) — vale o da convenção, que é o mínimo.`,
  )
  return { valor, acima: null }
}

const ROTULO_DA_ABA = 'Parâmetros DP → aba "Benefícios (VR / VA / VT)"'
export const REFERENCIA_DAS_REGRAS = 'regras do vale do perfil'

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
  const recusar = (campo: string, razao: string) =>
    avisos.push(
      `Regras do perfil "${perfil.nome}": "${campo}" (${razao}) foi ignorada — confira em ${ROTULO_DA_ABA} → perfil "${perfil.nome}" → "Regras do vale (como na convenção)".`,
    )
  const cruas = guardadas as Record<string, unknown>
  for (const [campo, teto, aceitaZero] of MINUTOS) {
    const valor = cruas[campo]
    if (valor === undefined || valor === null || valor === '') continue
    if (typeof valor !== 'number' || !Number.isFinite(valor)) recusar(campo, `"${valor}" não é um número de minutos`)
    else if (valor < 0 || valor > teto) recusar(campo, `${valor} minutos está fora de 0 a ${teto}`)
    else if (valor > 0 || aceitaZero) Object.assign(regras, { [campo]: Math.round(valor) })
  }
  for (const campo of MARCAS) {
    const valor = cruas[campo]
    if (valor !== undefined && valor !== null && typeof valor !== 'boolean') recusar(campo, `"${valor}" não é sim/não`)
    else if (valor === true) regras[campo] = true
  }

  if (regras.vaMensalProporcional && !((perfil.vaValorCentavos ?? 0) > 0 && perfil.vaUnidade !== 'dia')) {
    delete regras.vaMensalProporcional
    avisos.push(
      `Regras do perfil "${perfil.nome}": "VA mensal proporcional" está marcada, mas o perfil não tem VA por mês — não age.`,
    )
  }
  const { jornadaMinimaMin: minima, valeExtraAcimaDeMin: extra } = regras
  if (minima && extra && extra <= minima)
    avisos.push(
      `Regras do perfil "${perfil.nome}": o vale a mais começa em ${duracaoEmHoras(extra)}, que não passa do dia curto (${duracaoEmHoras(minima)}) — as duas regras se contradizem; confira o perfil.`,
    )
  if (!extra) delete regras.valeExtraToleranciaMin
  const { valeExtraToleranciaMin: tolerancia } = regras
  const ligadas = [
    minima && `dia de até ${duracaoEmHoras(minima)} não dá vale`,
    extra &&
      `acima de ${duracaoEmHoras(extra)}, um vale a mais${tolerancia === undefined ? '' : ` (tolerância de ${tolerancia} min)`}`,
    regras.refeitorioDispensa && 'refeição no posto dispensa o vale',
    regras.reservaLiberadaSemVale && 'reserva liberada sem vale',
    regras.vaMensalProporcional && 'VA mensal proporcional',
  ].filter(frase => typeof frase === 'string')
  return { ativas: ligadas.length ? regras : null, ligadas, avisos }
}

export const regraDoPerfil = (
  perfil: PerfilBeneficio,
  tipo: TipoDeVale,
  valorCentavos: number,
  unidade: RegraBeneficio['unidade'],
  regras: RegrasDoPerfil | null,
): RegraBeneficio => ({
  id: `perfil-${tipo}`,
  tipo,
  nome: `${tipo} do perfil`,
  valorCentavos,
  unidade,
  clausula: `perfil "${perfil.nome}"`,
  jornadaMinimaMin: regras?.jornadaMinimaMin ?? null,
  jornadaMinimaClausula: REFERENCIA_DAS_REGRAS,
  valeExtraAcimaDeMin: regras?.valeExtraAcimaDeMin ?? null,
  valeExtraClausula: REFERENCIA_DAS_REGRAS,
  valeExtraToleranciaMin: regras?.valeExtraToleranciaMin ?? null,
  refeitorioDoTomador: regras?.refeitorioDispensa ? 'dispensa' : null,
  refeitorioClausula: REFERENCIA_DAS_REGRAS,
})
