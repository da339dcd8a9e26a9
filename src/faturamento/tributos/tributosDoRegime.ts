/*
 * Turns a tax regime, a job family and an ISS rate into the list of taxes on revenue, with their
 * total and an explanation, and sets the three regimes side by side for a proposal.
 * `compararRegimes` runs `tributosDoRegime` for the families at hand, and that one goes to
 * `noSimples` or `foraDoSimples`, which give the same partial shape. The optional `baseLegal` is
 * handed down to the lookups of rates and limits. CBS and IBS stay out of these totals:
 * `ibsCbsDoAno` gives them apart, as they go on top of the price.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { aliquotasIbsCbsDoAno, semPisCofins } from '../retencoes/parametrosLegais'
import { aliquotaEfetivaAnexoIv, avisoDasNaoInformado, primeiraFaixaAnexoIv } from './anexoIv'
import { type FamiliaDoCargo, ROTULO_DA_FAMILIA } from './familias'
import { irpjCsllNaMargemHoje } from './lucroPresumido'
import { comCasas, parametrosDosTributos } from './parametrosDosTributos'

export type RegimeTributario = NonNullable<Empresa['regimeTributario']>

/**
 * The order of the keys is also the order in which `compararRegimes` returns the regimes.
 */
const ROTULO_DO_REGIME: Record<RegimeTributario, string> = {
  simples: 'Simples Nacional (anexo IV)',
  presumido: 'Lucro Presumido',
  real: 'Lucro Real',
}

const NOTA_DE_2027 =
  'A partir de 2027 o PIS e a COFINS deixam de existir (ADCT, art. 126, II); a CBS e o IBS são destacados por fora do preço. '

export interface OpcoesDosTributos {
  dia: Dia
  receitaAnualCentavos?: number | null
  /** A alíquota efetiva do PGDAS-D; vence a da tabela. */
  dasPct?: number | null
}

export interface TributosDoRegime {
  regime: RegimeTributario
  rotulo: string
  parcelas: { rotulo: string; pct: number }[]
  totalPct: number
  explicacao: string
  impedimento?: string
}

type Carga = Pick<TributosDoRegime, 'parcelas' | 'explicacao' | 'impedimento'>

function noSimples(familia: FamiliaDoCargo, opcoes: OpcoesDosTributos, baseLegal?: BaseParaCalculo): Carga {
  const { dia, dasPct, receitaAnualCentavos } = opcoes
  const daTabela = aliquotaEfetivaAnexoIv(receitaAnualCentavos ?? 0, dia, baseLegal)
  const primeira = primeiraFaixaAnexoIv(dia, baseLegal)
  // `||` and not `??`: an informed rate of 0 counts as not informed and gives way to the one from
  // the table.
  const efetiva = dasPct || daTabela?.efetivaPct
  // Without an effective rate the first bracket stands in, and the explanation changes to the
  // notice that the DAS was not informed. With no bracket either, `parcelas` is empty and the
  // total is 0.
  const pct = efetiva ?? primeira?.pct
  // Read only when `efetiva` exists, so without `dasPct` there is a `daTabela` to name the
  // bracket.
  const origem = dasPct ? 'informada' : `da ${daTabela?.faixa}ª faixa do Anexo IV`
  // Portaria is barred whatever the revenue. The ceiling is blamed only when revenue above zero
  // finds no effective rate: a missing revenue turns into 0 or NaN here, fails the comparison and
  // raises no impediment.
  const impedimento =
    familia === 'portaria'
      ? 'Portaria com cessão de mão de obra não entra no Simples Nacional.'
      : !efetiva &&
        primeira &&
        Number(receitaAnualCentavos) > 0 &&
        'A receita do ano passa do teto do Simples Nacional.'
  return {
    parcelas: pct === undefined ? [] : [{ rotulo: 'DAS', pct }],
    explicacao: efetiva
      ? `Alíquota efetiva ${origem}, que já inclui o ISS; a contribuição patronal fica fora do DAS.`
      : avisoDasNaoInformado(primeira),
    ...(impedimento && { impedimento }),
  }
}

function foraDoSimples(
  regime: RegimeTributario,
  familia: FamiliaDoCargo,
  issPct: number,
  opcoes: OpcoesDosTributos,
  baseLegal?: BaseParaCalculo,
): Carga {
  const { aliquotasPisCofins, issMinimo, issMaximo } = parametrosDosTributos(baseLegal)
  // Vigilância stays cumulative under Lucro Real too; the other families there take the
  // non-cumulative rates.
  const cumulativo = regime === 'presumido' || familia === 'vigilancia'
  const { pis, cofins } = aliquotasPisCofins[cumulativo ? 'cumulativo' : 'naoCumulativo']
  const naMargem = regime === 'presumido' ? irpjCsllNaMargemHoje(opcoes, baseLegal) : null
  const extintos = semPisCofins(opcoes.dia)
  const pisECofins = [
    { rotulo: 'PIS', pct: pis },
    { rotulo: 'COFINS', pct: cofins },
  ]
  // The ISS is held between the legal limits: with limits of 2 and 5, a rate of 6 counts as 5 and
  // a rate of 0 as 2.
  return {
    parcelas: [
      ...(extintos ? [] : pisECofins),
      { rotulo: 'ISS', pct: Math.min(Math.max(issPct, issMinimo), issMaximo) },
      ...(naMargem ? [{ rotulo: 'IRPJ + CSLL', pct: naMargem.margemPct }] : []),
    ],
    explicacao:
      (extintos ? NOTA_DE_2027 : `PIS e COFINS ${cumulativo ? '' : 'não '}cumulativos. `) +
      (naMargem?.explicacao ?? 'IRPJ e CSLL incidem sobre o lucro, e não sobre a receita.'),
  }
}

export function tributosDoRegime(
  regime: RegimeTributario,
  familia: FamiliaDoCargo,
  issPct: number,
  opcoes: OpcoesDosTributos,
  baseLegal?: BaseParaCalculo,
): TributosDoRegime {
  const carga =
    regime === 'simples'
      ? noSimples(familia, opcoes, baseLegal)
      : foraDoSimples(regime, familia, issPct, opcoes, baseLegal)
  // Summing decimals leaves floating-point residue, hence the rounding to four places below;
  // `compararRegimes` compares these totals with strict inequality.
  const total = carga.parcelas.reduce((soma, { pct }) => soma + pct, 0)
  return { regime, rotulo: ROTULO_DO_REGIME[regime], totalPct: comCasas(total, 4), ...carga }
}

export interface RegimeComparado extends TributosDoRegime {
  /** Só quando as funções da proposta não pagam o mesmo. */
  porFuncao?: { familia: FamiliaDoCargo; rotulo: string; totalPct: number }[]
}

export function compararRegimes(
  familias: readonly FamiliaDoCargo[],
  issPct: number | undefined,
  opcoes: OpcoesDosTributos,
  baseLegal?: BaseParaCalculo,
): RegimeComparado[] {
  const distintas = [...new Set(familias)]
  // The main family follows the order of `ROTULO_DA_FAMILIA`, not that of the proposal, so
  // reordering the jobs does not change the result. An empty proposal falls to 'outro'.
  const principal = (Object.keys(ROTULO_DA_FAMILIA) as FamiliaDoCargo[]).find(uma => distintas.includes(uma)) ?? 'outro'
  const iss = issPct ?? parametrosDosTributos(baseLegal).issPadraoDaProposta
  return (Object.keys(ROTULO_DO_REGIME) as RegimeTributario[]).map(regime => {
    const da = (familia: FamiliaDoCargo) => tributosDoRegime(regime, familia, iss, opcoes, baseLegal)
    // One barred family bars the regime for the whole proposal, even when the main family could
    // use it.
    const impedimento = distintas.map(familia => da(familia).impedimento).find(Boolean)
    const porFuncao = distintas
      .map(familia => ({ familia, rotulo: ROTULO_DA_FAMILIA[familia], totalPct: da(familia).totalPct }))
      .sort((a, b) => a.totalPct - b.totalPct)
    // The list is sorted by total, so equal ends mean equal totals throughout. With no families
    // both ends are undefined and `porFuncao` is left out.
    const diferem = porFuncao[0]?.totalPct !== porFuncao.at(-1)?.totalPct
    return { ...da(principal), ...(impedimento && { impedimento }), ...(diferem && { porFuncao }) }
  })
}

export interface TributoPorFora {
  rotulo: 'CBS' | 'IBS'
  /** Nulo enquanto a alíquota não foi publicada. */
  pct: number | null
  situacao?: string
  fonte?: string
}

/** O que se destaca na nota, por cima do preço. */
export function ibsCbsDoAno(ano: number, baseLegal?: BaseParaCalculo): TributoPorFora[] {
  const { cbsPct, ibsUfPct, ibsMunPct, fonte } = aliquotasIbsCbsDoAno(ano, baseLegal)
  const situacao = 'alíquota ainda não publicada'
  // The IBS needs both its parts: with the state or the municipal rate missing it is null, not a
  // partial sum. With 0.05 and 0.05 it is 0.1.
  return [
    cbsPct === null
      ? { rotulo: 'CBS', pct: null, situacao, fonte: 'LC 214/2025, art. 347' }
      : { rotulo: 'CBS', pct: cbsPct, fonte },
    ibsUfPct === null || ibsMunPct === null
      ? { rotulo: 'IBS', pct: null, situacao, fonte }
      : { rotulo: 'IBS', pct: comCasas(ibsUfPct + ibsMunPct, 2), fonte },
  ]
}
