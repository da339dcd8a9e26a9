/*
 * Chooses the payroll charge percentages of a company and says when the employer's INSS is only an
 * estimate. Four sources are tried in order: the company's record, the parameters, the law applied
 * to its regime, and a default. The first that answers wins, and what it lacks is filled from the
 * defaults of its regime, not from the next source. A separate function compares the typed INSS
 * with the law and only reports. Percentages are written in points, so 8 means 8%.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { tabelaDoMes } from '@/data/base/tabelaDoMes'
import type { Mes } from '@/data/calendario/dias'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { percentualEmTexto as pct } from '@/data/texto/numeros'
import type { Empresa, Funcionario } from '../tipos'
import { ehAprendiz } from '../vinculo'
import { type EncargosPelaLei, encargosPelaLei, fapEscrito } from './encargosPelaLei'

/**
 * Drives both the type and the filter that reads stored values; a name added here also needs a
 * default in comPatronal.
 */
export const PERCENTUAIS_DOS_ENCARGOS = ['inssPatronalPct', 'fgtsPct', 'provisao13Pct', 'provisaoFeriasPct'] as const

type Percentuais = Record<(typeof PERCENTUAIS_DOS_ENCARGOS)[number], number>

const comPatronal = (inssPatronalPct: number): Percentuais => ({
  inssPatronalPct,
  fgtsPct: 8,
  provisao13Pct: 8.33,
  provisaoFeriasPct: 11.11,
})

/**
 * Starting values, overlaid by whatever number the source has. Personalizado also serves companies
 * with a missing or unknown regime.
 */
export const ENCARGOS_POR_REGIME = {
  'Simples Nacional': comPatronal(23),
  'Lucro Presumido': comPatronal(28.8),
  'Lucro Real': comPatronal(28.8),
  Personalizado: comPatronal(20),
}

type NomeDoRegime = keyof typeof ENCARGOS_POR_REGIME

/**
 * The satisfies clause makes the compiler check that each regime of a company has a name and that
 * the name exists in the table above.
 */
export const NOMES_DOS_REGIMES = {
  simples: 'Simples Nacional',
  presumido: 'Lucro Presumido',
  real: 'Lucro Real',
} as const satisfies Record<NonNullable<Empresa['regimeTributario']>, NomeDoRegime>

export interface EncargosDaEmpresa extends Percentuais {
  empresaId: string
  regime: NomeDoRegime
  /** Só quando o INSS patronal é uma estimativa: a frase acompanha o custo por onde ele aparecer. */
  patronalEstimado?: string
}

type EmpresaTributada = Pick<Empresa, 'id'> &
  Partial<Pick<Empresa, 'nome' | 'regimeTributario' | 'anexoSimples' | 'cnaePreponderante' | 'fap' | 'encargos'>>

/**
 * Object.hasOwn keeps inherited names such as 'toString' from passing as a regime.
 */
const regimeConhecido = (nome: string | undefined): NomeDoRegime =>
  nome && Object.hasOwn(ENCARGOS_POR_REGIME, nome) ? (nome as NomeDoRegime) : 'Personalizado'

const nomeDoRegime = ({ regimeTributario }: EmpresaTributada) => regimeTributario && NOMES_DOS_REGIMES[regimeTributario]

/**
 * Keeps zero and drops null, NaN, missing values and numbers held as text. Dropping the key
 * matters: spread over the defaults, an undefined would erase them.
 */
const soOsNumeros = (origem: Partial<Percentuais> | null | undefined): Partial<Percentuais> =>
  Object.fromEntries(
    PERCENTUAIS_DOS_ENCARGOS.flatMap(campo => (Number.isFinite(origem?.[campo]) ? [[campo, origem?.[campo]]] : [])),
  )

const encargosPelaLeiDaEmpresa = (empresa: EmpresaTributada): EncargosPelaLei | null =>
  encargosPelaLei({ ...empresa, regime: empresa.regimeTributario, cnae: empresa.cnaePreponderante })

function encargosDaFichaDaEmpresa(empresa: EmpresaTributada): EncargosDaEmpresa | null {
  const digitados = soOsNumeros(empresa.encargos)
  // Null hands the choice to the next source. A typed zero counts as typed and stops here.
  if (!Object.keys(digitados).length) return null
  const regime = regimeConhecido(empresa.encargos?.regime || nomeDoRegime(empresa))
  const encargos = { empresaId: empresa.id, regime, ...ENCARGOS_POR_REGIME[regime], ...digitados }
  if (digitados.inssPatronalPct !== undefined) return encargos
  // Reached when something was typed but not the INSS. With only the FGTS typed and a law value of
  // 27.3, the INSS becomes 27.3 in place of the regime's 28.8, and the phrase says so.
  const lei = encargosPelaLeiDaEmpresa(empresa)
  const { inssPatronalPct } = lei ?? encargos
  const patronalEstimado = `O INSS patronal não está digitado na ficha da empresa: a conta usou ${pct(inssPatronalPct)}, ${lei ? 'o que a lei dá' : 'o padrão do regime'}.`
  return { ...encargos, inssPatronalPct, patronalEstimado }
}

/**
 * The numbers come after the defaults so that they win. An empty patronalEstimado is left out, so
 * having the key means the INSS is an estimate.
 */
function encargosDoParametro(guardados: Partial<EncargosDaEmpresa>, empresaId = ''): EncargosDaEmpresa {
  const { patronalEstimado } = guardados
  const regime = regimeConhecido(guardados.regime)
  return {
    empresaId: guardados.empresaId || empresaId,
    regime,
    ...ENCARGOS_POR_REGIME[regime],
    ...soOsNumeros(guardados),
    ...(patronalEstimado && { patronalEstimado }),
  }
}

function encargosDoRegime(empresa: EmpresaTributada): EncargosDaEmpresa | null {
  const lei = encargosPelaLeiDaEmpresa(empresa)
  // Without an answer from the law the chain goes on to the default.
  if (!lei) return null
  const { inssPatronalPct, estimado, pendencias } = lei
  const patronalEstimado = estimado ? `INSS patronal ESTIMADO (${pct(inssPatronalPct)}): ${pendencias.join('; ')}.` : ''
  return encargosDoParametro({ regime: nomeDoRegime(empresa), inssPatronalPct, patronalEstimado }, empresa.id)
}

/** Sempre há resposta: a ficha da empresa, os parâmetros do DP, o regime e, por fim, uma estimativa. */
export function encargosDaEmpresa(
  empresas: readonly EmpresaTributada[],
  parametros: { empresas?: readonly Partial<EncargosDaEmpresa>[] } | null,
  id: string | null | undefined,
): EncargosDaEmpresa {
  const empresa = empresas.find(outra => outra.id === id)
  // Without an id the parameters are not searched; otherwise an entry that lacks empresaId could
  // match undefined.
  const doParametro = id ? parametros?.empresas?.find(({ empresaId }) => empresaId === id) : undefined
  // Built beforehand, but used only if the three earlier sources give nothing.
  const patronalEstimado = `INSS patronal ${empresa?.nome ? `de ${empresa.nome} ` : ''}é ESTIMADO (${pct(ENCARGOS_POR_REGIME.Personalizado.inssPatronalPct)}): a empresa não tem regime tributário nem encargos na ficha. Complete em Administração → Empresas (ou o contador publica).`
  return (
    (empresa && encargosDaFichaDaEmpresa(empresa)) ??
    (doParametro && encargosDoParametro(doParametro)) ??
    (empresa && encargosDoRegime(empresa)) ??
    encargosDoParametro({ patronalEstimado }, id ?? '')
  )
}

/** O aprendiz tem a alíquota dele, diga a empresa o que disser. */
export const fgtsPctDaPessoa = (
  encargos: Pick<EncargosDaEmpresa, 'fgtsPct'>,
  pessoa: Pick<Funcionario, 'vinculo'>,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
): number =>
  ehAprendiz(pessoa)
    ? tabelaDoMes<number>('folha.fgts.aliquota_aprendiz', competencia, baseLegal).valor / 10_000
    : encargos.fgtsPct

export interface DivergenciaDosEncargos {
  gravidade: 'divergencia' | 'pendencia'
  texto: string
  /**
   * Present only in a divergence, so that a caller can offer the number.
   */
  valorDaLei?: number
}

/** Em milionésimos, para o erro do ponto flutuante não decidir o empate. */
const DIFERENCA_QUE_CONTA = 50

/** Só avisa: o que está digitado continua valendo. */
export function divergenciasDosEncargos(empresa: EmpresaTributada | null | undefined): DivergenciaDosEncargos[] {
  const lei = empresa && encargosPelaLeiDaEmpresa(empresa)
  if (!lei) return []
  const pendencias = lei.pendencias.map(
    (frase): DivergenciaDosEncargos => ({ gravidade: 'pendencia', texto: `${comInicialMaiuscula(frase)}.` }),
  )
  const valorDaLei = lei.inssPatronalPct
  // With no INSS typed the difference is zero, and only the pending notes come back.
  const digitado = soOsNumeros(empresa.encargos).inssPatronalPct ?? valorDaLei
  // For a law value of 27.3, a typed 27.304 gives 40 and passes, while 27.295 gives 50 and is
  // reported. Rounding comes before the comparison because the subtraction may leave slightly less
  // than 50.
  if (Math.round(Math.abs(digitado - valorDaLei) * 10_000) < DIFERENCA_QUE_CONTA) return pendencias
  // A zero typed under Simples gets its own text, which breaks the law's value into its parts. A
  // law value of zero does not get this far, since the difference would be zero.
  const texto =
    empresa.regimeTributario === 'simples' && digitado === 0
      ? `Simples Nacional Anexo IV paga a CPP fora do DAS; este campo diz 0%. A lei, para esta empresa, dá ${pct(valorDaLei)} (CPP ${pct(lei.cppPct)} + RAT ${pct(lei.ratPct)} × FAP ${fapEscrito(lei.fap)}).`
      : `A lei, para esta empresa, dá ${pct(valorDaLei)} de INSS patronal; este campo diz ${pct(digitado)}. O que está digitado continua valendo — se não houver motivo (decisão judicial, CPRB, FPAS diferente), use o valor da lei.`
  return [{ gravidade: 'divergencia', texto, valorDaLei }, ...pendencias]
}
