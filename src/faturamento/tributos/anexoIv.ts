/*
 * Finds the effective Simples Nacional Anexo IV rate for a twelve-month revenue on a given day.
 * tabelaDoDia picks a confirmed table in force that day from the legal base and parses its bands.
 * The two lookup functions take a band from it and return null when there is no usable table.
 * avisoDasNaoInformado turns the first-band result, or its absence, into warning text.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { fonteDaBase } from '@/data/base/fonte'
import { type BaseParaCalculo, linhaConfirmada, vigenteNoDia } from '@/data/base/linhas'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { lerDecimalComCasas, percentualEmTexto } from '@/data/texto/numeros'
import { comCasas } from './parametrosDosTributos'

interface Faixa {
  ate: number
  /** Em centésimos de ponto. */
  nominal: number
  deduzir: number
}

const ehCentavos = (valor: unknown): valor is number => Number.isSafeInteger(valor) && Number(valor) >= 0

/**
 * The rate is parsed with two decimals into an integer: '4,5' becomes 450, while '9,001' is
 * refused. A negative or fractional amount also makes the band null.
 */
function lerFaixa(gravada: unknown): Faixa | null {
  if (!ehMapa(gravada)) return null
  const { ate_centavos: ate, deduzir_centavos: deduzir } = gravada
  const nominal = lerDecimalComCasas(gravada.aliquota_nominal, 2)
  return nominal.ok && ehCentavos(ate) && ehCentavos(deduzir) ? { ate, nominal: nominal.valor, deduzir } : null
}

/** Uma tabela com qualquer faixa ilegível fica de fora inteira: pela metade, daria uma alíquota errada. */
function tabelaDoDia(dia: Dia, baseLegal: BaseParaCalculo) {
  if (!ehDiaIso(dia)) return undefined
  // Start dates are sorted as text, so if several tables apply, the earliest one with readable
  // bands wins. The filters have already made a copy, so sorting leaves the base untouched.
  return baseLegal.linhas
    .filter(linha => linha.chave === 'federal.simples.anexo_iv.tabela' && linhaConfirmada(linha))
    .filter(linha => linha.vigencia.inicio && vigenteNoDia(linha, dia))
    .sort((a, b) => String(a.vigencia.inicio).localeCompare(String(b.vigencia.inicio)))
    .flatMap(({ valor, vigencia: { inicio, fim }, fonte }) => {
      const faixas = Array.isArray(valor) ? valor.map(lerFaixa) : []
      if (!faixas.length || !faixas.every(faixa => faixa !== null)) return []
      return { faixas, vigencia: `${diaBr(inicio)} a ${fim ? diaBr(fim) : 'diante'}`, fonte: fonte ?? '' }
    })[0]
}

export function aliquotaEfetivaAnexoIv(receitaDe12MesesCentavos: number, dia: Dia, baseLegal = fonteDaBase()) {
  const receita = Math.round(receitaDe12MesesCentavos)
  const tabela = receita > 0 ? tabelaDoDia(dia, baseLegal) : undefined
  // Limits are inclusive and the stored bands must be in ascending order, since the first match is
  // taken. Revenue above the last limit matches none and gives null.
  const faixa = tabela?.faixas.find(({ ate }) => receita <= ate)
  if (!tabela || !faixa) return null
  // For 30_000_000 centavos in a band of 900 with 810_000 to deduct: 2_700_000 − 810_000 =
  // 1_890_000, which is 6.3% of the revenue.
  return {
    faixa: tabela.faixas.indexOf(faixa) + 1,
    nominalPct: faixa.nominal / 100,
    deduzirCentavos: faixa.deduzir,
    efetivaPct: comCasas((((receita * faixa.nominal) / 10_000 - faixa.deduzir) / receita) * 100, 4),
    vigencia: tabela.vigencia,
    fonte: tabela.fonte,
  }
}

export function primeiraFaixaAnexoIv(dia: Dia, baseLegal = fonteDaBase()) {
  const tabela = tabelaDoDia(dia, baseLegal)
  // tabelaDoDia never returns an empty band list, hence the assertion on index 0.
  return tabela ? { pct: tabela.faixas[0]!.nominal / 100, vigencia: tabela.vigencia, fonte: tabela.fonte } : null
}

export const avisoDasNaoInformado = (primeira: ReturnType<typeof primeiraFaixaAnexoIv>): string =>
  primeira
    ? `DAS efetivo NÃO informado: estimativa pela 1ª faixa do Anexo IV (${percentualEmTexto(primeira.pct)} — ${primeira.fonte}). A alíquota efetiva da empresa só sobe com o faturamento: informe a do PGDAS-D (ou o contador publica).`
    : 'DAS efetivo NÃO informado e a tabela do Anexo IV desta data não está na base fiscal — informe a alíquota efetiva da empresa.'
