/*
 * Builds the month's totals from the payroll and chooses the amounts for the tax guides. Each paid
 * line becomes a comparison row, the rows are summed, and valoresDasGuias takes that sum as the
 * fallback for what the government hasn't returned. Null stands for "could not be read" throughout
 * and is kept distinct from zero until the sums, where it would distort the result. Amounts are
 * integers in cents.
 */
import type { TotaisDoMes, ValoresDasGuias } from '@/cadastro/esocial/competencia'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { inteiroOuNulo } from '@/data/texto/numeros'
import { basesDoInssEDoFgts } from '@/folha/calculo/resultado'
import type { ResultadoDaFolha } from '@/folha/calculo/tipos'
import type { TotalizadorDoEsocial } from '../tipos'
import { valoresDoTotalizador } from './textosDaConferencia'

/**
 * The nullable fields let an unreadable amount stay visible as such; salarioMaternidade is plain
 * because its absence simply means zero.
 */
export interface LinhaDaConferencia
  extends Record<'baseCp' | 'inssDescontado' | 'salarioFamilia' | 'baseFgts' | 'fgts' | 'inssPatronal', number | null> {
  funcionarioId: string
  nome: string
  cpf: string
  salarioMaternidade: number
  patronalEstimado: boolean
}

export type LinhaPaga = { funcionarioId?: string; funcionarioNome?: string; r?: ResultadoDaFolha }

/**
 * Without a result `r`, the nullable amounts all come out null, so the row later counts as
 * unreadable instead of as a person who earned nothing.
 */
export function linhaDaConferencia(
  { funcionarioId = '', funcionarioNome = '', r }: LinhaPaga,
  cpf?: string,
): LinhaDaConferencia {
  // The bases are computed only when the stored INSS base reads as an integer; otherwise both
  // bases stay null together.
  const bases = r && inteiroOuNulo(r.baseInssCentavos) !== null ? basesDoInssEDoFgts(r) : null
  const patronal = inteiroOuNulo(r?.inssPatronal)
  return {
    funcionarioId,
    nome: funcionarioNome,
    cpf: soDigitos(cpf),
    baseCp: bases?.inss ?? null,
    baseFgts: bases?.fgts ?? null,
    // O que o recibo de férias já reteve também se recolhe na guia deste mês.
    inssDescontado: inteiroOuNulo(r?.ferias?.inssDoMesCentavos ?? r?.inss),
    salarioFamilia: r ? (inteiroOuNulo(r.salarioFamilia) ?? 0) : null,
    fgts: inteiroOuNulo(r?.fgts),
    salarioMaternidade: r?.maternidade?.centavos ?? 0,
    // Sobre o salário-maternidade só a segurada contribui.
    inssPatronal: patronal === null ? null : patronal - (r?.maternidade?.inssPatronal ?? 0),
    patronalEstimado: !!r?.inssPatronalEstimado,
  }
}

/**
 * A single unreadable key amount takes the whole person out of the sums, so that bases and
 * contributions cover the same people. With 10 rows and 1 unreadable, `trabalhadores` is 10,
 * `ilegiveis` is 1 and the amounts come from 9.
 */
export function somarLinhasDaConferencia(linhas: readonly LinhaDaConferencia[]): TotaisDoMes {
  // baseFgts isn't tested because it comes from the same computation as baseCp, and salarioFamilia
  // is null only when there is no result at all.
  const legiveis = linhas.filter(l => ![l.baseCp, l.inssDescontado, l.fgts, l.inssPatronal].includes(null))
  const soma = (campo: keyof LinhaDaConferencia) => legiveis.reduce((total, linha) => total + Number(linha[campo]), 0)
  return {
    trabalhadores: linhas.length,
    baseCp: soma('baseCp'),
    inssSegurados: soma('inssDescontado'),
    salarioFamilia: soma('salarioFamilia'),
    salarioMaternidade: soma('salarioMaternidade'),
    inssPatronal: soma('inssPatronal'),
    baseFgts: soma('baseFgts'),
    fgts: soma('fgts'),
    ilegiveis: linhas.length - legiveis.length,
    patronalEstimado: legiveis.some(({ patronalEstimado }) => patronalEstimado),
  }
}

/** O que o salário-família e o maternidade passam da previdência não abate o imposto de renda. */
function dctfweb(previdenciaCentavos: number, aDeduzir: number, irrfCentavos: number | null) {
  // Capped so the social security part can't go below zero: 1000 due with 1500 to deduct uses
  // 1000, and with 200 of IRRF the total is 200.
  const deducoesCentavos = Math.min(aDeduzir, previdenciaCentavos)
  // irrfCentavos keeps its null for the reader even though the total counts it as zero.
  return {
    previdenciaCentavos,
    deducoesCentavos,
    irrfCentavos,
    totalCentavos: previdenciaCentavos - deducoesCentavos + (irrfCentavos ?? 0),
  }
}

type Totalizador = Pick<TotalizadorDoEsocial, 'valores'> | null

/** Pelo código, o que o governo devolveu por último: o fechamento de um mês reaberto pode ter saído de outro estabelecimento. */
export const ultimosTotais = (
  totalizadores: readonly TotalizadorDoEsocial[],
): Partial<Record<string, TotalizadorDoEsocial>> =>
  Object.fromEntries(
    totalizadores.toSorted((a, b) => compararTexto(a.recebidoEm ?? '', b.recebidoEm ?? '')).map(um => [um.codigo, um]),
  )

/**
 * The total in S-5011 decides the origin. Without it everything comes from the payroll, even if
 * S-5012 or S-5013 have arrived; with it, each of the other two is used if present and reported in
 * a warning if not.
 */
export function valoresDasGuias({
  s5011,
  s5012,
  s5013,
  folha,
  irrfFolhaCentavos,
}: Partial<Record<'s5011' | 's5012' | 's5013', Totalizador>> & {
  folha: TotaisDoMes
  irrfFolhaCentavos?: number | null
}): ValoresDasGuias {
  // Only `false` is removed, so the conditions passed in must be real booleans; that is why the
  // count is compared with > 0.
  const frases = (...todas: (string | false)[]) => todas.filter(frase => frase !== false)
  const previdencia = inteiroOuNulo(s5011?.valores.totalCr)
  if (previdencia === null)
    return {
      origem: 'folha',
      dctfweb: dctfweb(
        folha.inssSegurados + folha.inssPatronal,
        folha.salarioFamilia + (folha.salarioMaternidade ?? 0),
        inteiroOuNulo(irrfFolhaCentavos),
      ),
      fgtsCentavos: folha.fgts,
      avisos: frases(
        'Estimativa pela folha: o valor oficial é o que o governo devolve depois do fechamento (S-5011/S-5013).',
        folha.patronalEstimado && 'O INSS patronal da folha está ESTIMADO (ficha da empresa incompleta).',
        folha.ilegiveis > 0 && `${folha.ilegiveis} pessoa(s) com valor ilegível ficaram fora da soma.`,
      ),
    }
  // The assertion holds because a null s5011 would have given a null `previdencia` and returned
  // above.
  const { salarioFamilia = 0, salarioMaternidade = 0 } = s5011!.valores
  const irrf = inteiroOuNulo(s5012?.valores.irrf)
  const fgts = inteiroOuNulo(s5013?.valores.fgts)
  // The origin stays 'governo' even when the FGTS falls back to the payroll. With 50000 of social
  // security, 2000 of family allowance and no IRRF yet, the total is 48000 and a warning explains
  // the gap.
  return {
    origem: 'governo',
    dctfweb: dctfweb(previdencia, salarioFamilia + salarioMaternidade, irrf),
    fgtsCentavos: fgts ?? folha.fgts,
    codigosDeReceita: valoresDoTotalizador(s5011).filter(({ parcela }) => parcela),
    avisos: frases(
      irrf === null && 'O IRRF do mês (S-5012) ainda não voltou do governo.',
      fgts === null && 'O FGTS do mês (S-5013) ainda não voltou — o valor do FGTS é a estimativa da folha.',
    ),
  }
}
