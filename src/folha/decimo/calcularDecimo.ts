/*
 * Computes one person's 13th salary for a year, in whole centavos. The months earned set the gross
 * amount, the gross sets both the first instalment and the taxes, and the second instalment is
 * what remains after the advances, INSS and IRRF. The result carries the amounts together with the
 * explanation and the warnings to show, and nothing is stored here.
 */
import { ENCARGOS_POR_REGIME } from '@/cadastro/empresas/encargos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { AVOS_DO_MES } from '../salario/avosDoMes'
import { deducoesDaFicha, type FichaDoIrrf } from '../tabelas/deducoesDaFicha'
import { inssDoEmpregado } from '../tabelas/inss'
import { type BaseDoIrrf, baseDoIrrf, irrfDoMes } from '../tabelas/irrf'
import { type AnoDeContrato, avosDoDecimo } from './avos'
import { avisoDaPensaoDoDecimo, irrfQueAPensaoAbate } from './pensaoDoDecimo'

export interface EntradaDoDecimo extends AnoDeContrato, Partial<FichaDoIrrf> {
  /** A de dezembro. */
  remuneracaoCentavos: number
  mediaVariaveisCentavos?: number
  /** Os do ano em que a empresa pagou a licença-maternidade e a compensou na guia. */
  diasDeMaternidade?: number
  adiantadoNasFeriasCentavos?: number
  /** Tudo o que se adiantou antes da 2ª parcela. Ausente: a 1ª parcela desta conta, mais o das férias. */
  primeiraParcelaCentavos?: number
  fgtsPct?: number
  /** Um desconto da folha já diz que é a do 13º. */
  pensaoDescontada?: true
}

export interface ResultadoDoDecimo {
  avos: number
  brutoCentavos: number
  /** Tudo o que se adiantou antes da 2ª parcela. */
  primeiraParcelaCentavos: number
  primeiraParcelaAPagarCentavos: number
  adiantadoNasFeriasCentavos: number
  inssCentavos: number
  irrfCentavos: number
  irrfCaminho: BaseDoIrrf['caminho']
  /** O imposto que a pensão abate sem se tirar deste 13º. */
  abatidoPelaPensaoCentavos: number
  /** Negativa, quando se adiantou demais. */
  segundaParcelaCentavos: number
  /**
   * This and the amount to deduct later split the signed second instalment in two, so at most one
   * of them is above zero.
   */
  segundaParcelaAPagarCentavos: number
  aDescontarDepoisCentavos: number
  fgtsCentavos: number
  /** A parte do bruto que também volta na guia. */
  maternidadeCentavos: number
  explicacao: string
  avisos: string[]
}

export const AVISO_SEM_MEDIA =
  'A média das horas extras e do adicional noturno do ano NÃO foi somada. Ela integra o 13º — quem trabalha à noite recebe a menos sem ela.'

const avisoDasFerias = (adiantado: number, aPagar: number): string =>
  `Já adiantado nas férias: ${formatarCentavos(adiantado)}. A 1ª parcela de novembro ${
    aPagar
      ? `paga só a diferença: ${formatarCentavos(aPagar)}.`
      : `é ${formatarCentavos(0)} — a 1ª parcela é uma só (Lei 4.749, art. 2º §2º).`
  }`

const avisoDoSaldo = (saldo: number): string =>
  `O que já foi adiantado mais o INSS e o IRRF passam do 13º: a 2ª parcela é ${formatarCentavos(0)} e ficam ${formatarCentavos(saldo)} de saldo a descontar (acerto do 13º). A folha seguinte desconta esse saldo sozinha: não lance à mão. Confira o valor adiantado — adiantamento acima da metade é o motivo mais comum.`

/**
 * Zero passes and undefined does not, which separates "nothing was advanced" from "not informed".
 */
const finito = (valor: unknown): valor is number => Number.isFinite(valor)

/** O 13º de um dia é o de um avo a dividir pelos trinta dele. */
const daMaternidade = (bruto: number, avos: number, dias = 0): number =>
  avos ? Math.min(bruto, Math.round((bruto * dias) / (avos * AVOS_DO_MES))) : 0

export function calcularDecimo(entrada: EntradaDoDecimo, baseLegal: BaseParaCalculo): ResultadoDoDecimo {
  const { avos, detalhe } = avosDoDecimo(entrada)
  const media = inteiroPositivo(entrada.mediaVariaveisCentavos)
  // Rounded once, after multiplying: 300000 with no average and 6 avos gives 150000.
  const brutoCentavos = Math.round(((inteiroPositivo(entrada.remuneracaoCentavos) + media) * avos) / 12)
  const nasFerias = inteiroPositivo(entrada.adiantadoNasFeriasCentavos)
  // Half the gross less what the vacation already advanced, never below zero. From a gross of
  // 150000 with 50000 advanced, 25000 is left to pay; with 90000 advanced, nothing is.
  const primeiraAPagar = Math.max(0, Math.round(brutoCentavos / 2) - nasFerias)
  // An informed amount replaces the estimate entirely and must already include the vacation
  // advance, which is not added again. Passing 0 means nothing was advanced, so the second
  // instalment pays everything.
  const adiantado = finito(entrada.primeiraParcelaCentavos)
    ? inteiroPositivo(entrada.primeiraParcelaCentavos)
    : primeiraAPagar + nasFerias

  // The taxes use the December tables, whichever instalment is being paid.
  const competencia = `${entrada.ano}-12`
  const inssCentavos = inssDoEmpregado(brutoCentavos, competencia, baseLegal)
  const rendimento = { competencia, brutoCentavos, inssCentavos, ...deducoesDaFicha(entrada) }
  const irrf = irrfDoMes(rendimento, baseLegal)
  const { dependentesCentavos } = baseDoIrrf(rendimento, baseLegal)
  // Only reported in the result and in a warning: the second instalment below still subtracts the
  // full IRRF.
  const abatidoPelaPensaoCentavos = entrada.pensaoDescontada ? 0 : irrfQueAPensaoAbate(rendimento, baseLegal)
  // May go negative. With a gross of 150000, 145000 advanced, 11000 of INSS and no IRRF it is
  // -6000: the payment becomes 0 and 6000 is left to deduct later.
  const segunda = brutoCentavos - adiantado - inssCentavos - irrf.centavos
  // A rate of 0 is kept; only a missing or non-finite one falls back to the default.
  const fgtsPct = finito(entrada.fgtsPct) ? entrada.fgtsPct : ENCARGOS_POR_REGIME.Personalizado.fgtsPct

  const deducao = dependentesCentavos ? `; o IRRF deduz ${formatarCentavos(dependentesCentavos)} de dependentes` : ''
  // Each condition in the warnings list must yield exactly false when it does not apply, because
  // the filter drops only that value: a bare number would leave a 0 among the texts.
  return {
    avos,
    brutoCentavos,
    primeiraParcelaCentavos: adiantado,
    primeiraParcelaAPagarCentavos: primeiraAPagar,
    adiantadoNasFeriasCentavos: nasFerias,
    inssCentavos,
    irrfCentavos: irrf.centavos,
    irrfCaminho: irrf.caminho,
    abatidoPelaPensaoCentavos,
    segundaParcelaCentavos: segunda,
    segundaParcelaAPagarCentavos: Math.max(0, segunda),
    aDescontarDepoisCentavos: Math.max(0, -segunda),
    fgtsCentavos: Math.round((brutoCentavos * fgtsPct) / 100),
    maternidadeCentavos: daMaternidade(brutoCentavos, avos, entrada.diasDeMaternidade),
    explicacao: `${detalhe} sobre a remuneração de dezembro. O INSS e o IRRF são calculados em separado do salário do mês (base própria), e saem inteiros na 2ª parcela${deducao}.`,
    avisos: [
      nasFerias > 0 && avisoDasFerias(nasFerias, primeiraAPagar),
      segunda < 0 && avisoDoSaldo(-segunda),
      !avos && 'Nenhum avo no ano: não há 13º a pagar nesta competência.',
      !media && AVISO_SEM_MEDIA,
      abatidoPelaPensaoCentavos > 0 && avisoDaPensaoDoDecimo(abatidoPelaPensaoCentavos),
    ].filter(aviso => aviso !== false),
  }
}
