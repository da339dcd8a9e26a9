/*
 * Breaks a person's net pay into signed parts, each with a label and a short explanation of its
 * origin. Amounts come from the result `r`, while some explanations come from `agora`, another
 * calculation of the same line, when both reach the same net. Each part is built by `passo` as an
 * array of zero or one element, and the final `flat` joins them in order.
 */
import { ehTempoParcial } from '@/cadastro/vinculo'
import { diaEMes, mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarHorasDecimais } from '../../adicionais/valorDaHora'
import { textoDosBeneficiosComFaltas } from '../../calculo/beneficiosDaFolha'
import {
  explicacaoDoIrrf,
  type ItemDeLancamento,
  itensDosLancamentos,
  outrosAdiantamentos,
} from '../../calculo/resultado'
import { SEM_FILHOS } from '../../familia/salarioFamilia'
import type { LinhaDaPrevia } from '../lista/linhasDaPrevia'

export interface PassoDaConta {
  rotulo: string
  /** Negativo nos descontos. */
  centavos: number
  como: string
}

/**
 * A zero amount yields an empty array, so the part vanishes from the list, unless `tambemEmZero`
 * asks for it because the explanation is worth showing on its own. A missing or false `como`
 * becomes an empty string.
 */
const passo = (
  rotulo: string,
  centavos: number,
  como: string | null | undefined | false,
  tambemEmZero = false,
): PassoDaConta[] => (centavos || tambemEmZero ? [{ rotulo, centavos, como: como || '' }] : [])

/** Cada parcela do líquido com a sua origem, na ordem do holerite: somadas, dão o líquido. */
export function comoFoiCalculado({ r, faltas, agora }: Pick<LinhaDaPrevia, 'r' | 'faltas' | 'agora'>): PassoDaConta[] {
  // Guards the borrowed explanations: if the two nets differ, the hours, dates and reasons in
  // `agora` would describe another amount. With null, each text falls back to what `r` alone can
  // say.
  const igual = agora?.r.liquido === r.liquido ? agora : null
  const mensal = formatarCentavos(r.remuneracaoMensal)
  // Explains why an entry differs from what was requested. With 15 avos, one that counts as salary
  // reads "15/30 avos de" the requested amount. Otherwise a request of 30000 centavos with 20000
  // applied reads "coube só parte de" the request. When all of it fitted, the result is false and
  // adds no text.
  const deQuanto = ({ centavos, pedidoCentavos, contaComoSalario }: ItemDeLancamento) => {
    const pedido = formatarCentavos(pedidoCentavos)
    if (contaComoSalario) return `${r.avosPagos}/30 avos de ${pedido}`
    return pedidoCentavos > centavos && `coube só parte de ${pedido}`
  }
  // `sinal` is 1 for earnings and -1 for deductions, which keeps the sum of the parts equal to the
  // net.
  const lancados = (deQueLado: string, sinal: number) =>
    itensDosLancamentos(r)
      .filter(({ lado }) => lado === deQueLado)
      .flatMap(item => {
        const { rotulo, centavos, descricao } = item
        const parte = deQuanto(item)
        return passo(rotulo, sinal * centavos, descricao && parte ? `${descricao} (${parte})` : descricao || parte)
      })
  // The base shown is `baseInssCentavos`; this adds the vacation base and the INSS already
  // withheld on the receipt, without which the amount could not be reproduced from the base alone.
  const comFerias = r.ferias
    ? ` mais ${formatarCentavos(r.ferias.baseInssCentavos)} das férias, menos ${formatarCentavos(r.ferias.inssRetidoCentavos)} que o recibo já descontou`
    : ''
  const comComplementar = r.jaComplementado
    ? ` mais ${formatarCentavos(r.jaComplementado.baseInssCentavos)} já pagos em complementar, menos ${formatarCentavos(r.jaComplementado.inssCentavos)} que ela já descontou`
    : ''
  // The dates exist only in `agora`; without it the line still gives the number of days.
  const diasDeFalta = igual ? ` (${igual.apuracao.diasDeFalta.map(diaEMes).join(', ')})` : ''
  const daHora =
    igual && ehTempoParcial(igual.horasPorSemana)
      ? `Por trabalhar só parte da semana, a hora é o que ganha por mês ÷ ${formatarHorasDecimais(igual.divisorHoras)}.`
      : ''
  // Joins whichever of the two texts exist, so a part with neither gets an empty explanation
  // instead of a stray space.
  const pelaHora = (explicacao = '') => [explicacao, daHora].filter(Boolean).join(' ')
  const { periculosidade, insalubridade, adiantamentoQuinzenal } = r.percentuais
  // If the allowance changed during the month, a fraction of avos would not describe the amount,
  // so the text speaks of the days on which it was due.
  const emQueDias = igual?.adicionalMudouNoMes ? 'só nos dias em que se devia' : `nos ${r.avosPagos} avos pagos`
  // The order here is the order on screen. Deductions enter negated, and the meal voucher is
  // written as `descontoVA - descontoVR` so that it and the food voucher add up to minus
  // `descontoVR`: with 30000 and 10000 centavos, the lines are -20000 and -10000. A new component
  // of the net needs its own line here, or the parts stop adding up.
  return [
    passo(
      'Salário',
      r.salarioBase,
      [r.motivoAvos ?? '30/30 avos', igual?.explicacaoDoSalario].filter(Boolean).join('. '),
    ),
    passo('Periculosidade', r.periculosidade, `${periculosidade}% do salário, ${emQueDias}`),
    passo('Insalubridade', r.insalubridade, `${insalubridade}% da base escolhida em Parâmetros DP, ${emQueDias}`),
    passo('Adicional noturno', r.adicionalNoturno, pelaHora(igual?.noturno.explicacao)),
    passo('Hora extra', r.horaExtra, pelaHora(igual?.extra.explicacao)),
    passo('DSR sobre horas extras', r.dsrHoraExtra, 'o reflexo das horas extras nos domingos e feriados do mês'),
    passo(
      'Diferença de férias',
      r.diferencaDeFerias,
      'o que aumentou depois do recibo, no salário ou nas horas da média, pelos dias de férias deste mês, com 1/3',
    ),
    lancados('provento', 1),
    // Quem tem filhos quer saber por que não há cota.
    passo(
      'Salário-família',
      r.salarioFamilia,
      r.salarioFamiliaExplicacao,
      !!r.salarioFamiliaExplicacao && r.salarioFamiliaExplicacao !== SEM_FILHOS,
    ),
    passo('INSS', -r.inss, `pelas faixas, sobre ${formatarCentavos(r.baseInssCentavos)}${comFerias}${comComplementar}`),
    passo(
      'IRRF',
      -r.irrf,
      explicacaoDoIrrf(r) ??
        `pela tabela de ${mesBr(r.competenciaIrrf)}, mês do pagamento, sobre ${formatarCentavos(r.baseIrrfCentavos)}`,
    ),
    passo('Vale-transporte', -r.descontoVT, pluralizar(r.vtDiasPagos, 'dia', 'dias')),
    passo('Vale-refeição', r.descontoVA - r.descontoVR, pluralizar(r.diasComBeneficio, 'dia', 'dias')),
    passo('Vale-alimentação', -r.descontoVA, 'a parte da pessoa'),
    passo(
      'Faltas',
      -r.descontoFaltas,
      `${pluralizar(faltas, 'dia', 'dias')}${diasDeFalta} a 1/30 de ${mensal}. ${(igual && textoDosBeneficiosComFaltas(igual)) ?? ''}`,
    ),
    lancados('desconto', -1),
    r.descontosRecorrentes.flatMap(({ descricao, referencia, valorCentavos }) =>
      passo(descricao, -valorCentavos, referencia),
    ),
    passo('Adiantamento quinzenal', -r.adiantamentoQuinzenal, `${adiantamentoQuinzenal}% do salário`),
    passo('Desconto do mês anterior', -r.descontoDoMesAnterior, 'o que não coube no líquido do mês anterior'),
    passo('Adiantamento', -outrosAdiantamentos(r), 'já pago no mês'),
  ].flat()
}
