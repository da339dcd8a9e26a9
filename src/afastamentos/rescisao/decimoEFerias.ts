/*
 * Builds the 13th-salary and holiday lines of a termination statement from a contract that already
 * carries its pay base and its final date. The proportional amounts count twelfths up to `fim`,
 * which may lie beyond the exit, while their provisioned share stops at the month before
 * `desligamento`. The rules for the exit reason supply a fraction that scales both figures.
 * Holiday amounts come in pairs, the holiday itself and its third, and the builders return lists
 * so that the caller can join them. Money is in whole centavos.
 */
import { diasDeDireitoPorFaltas } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type AnoDeContrato, avosDoDecimo, mesDe, mesesDeContrato } from '@/folha/decimo/avos'
import { avosAteOMesAnterior, avosPorFracaoDe15Dias } from '@/folha/rescisao/prazos'
import { type EntradaDaRescisao, provento, type VerbaDoTermo } from '@/folha/rescisao/termo'
import { REGRAS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'
import { emAvos } from '@/folha/salario/avosDoMes'

export interface Contrato extends EntradaDaRescisao {
  /** Remuneração mais a média das variáveis. */
  base: number
  /** O último dia, ou o fim do aviso indenizado. */
  fim: Dia
}

export const fonteDaBaseDoTermo = ({ remuneracaoCentavos, mediaCentavos }: EntradaDaRescisao): string =>
  `Remuneração de ${formatarCentavos(remuneracaoCentavos)}${mediaCentavos ? ` + média de ${formatarCentavos(mediaCentavos)}` : ''}`

export const pelaMetade = (fracao: number): string => (fracao < 1 ? ', pela metade' : '')

/**
 * Dates are ISO text, so comparing them as strings is comparing them in time; equal dates add
 * nothing to the source note.
 */
const comAProjecao = ({ fim, desligamento }: Contrato) =>
  fim > desligamento ? `; com o aviso projetado até ${diaBr(fim)}` : ''

/** O ano do 13º, até ao fim do aviso. */
export const anoDaSaida = ({ admissao, desligamento, fim, mesesSemAvo, afastamentos }: Contrato): AnoDeContrato => ({
  ano: Number(desligamento.slice(0, 4)),
  admissao,
  desligamento: fim,
  mesesSemAvo,
  afastamentos,
})

export function verbaDoDecimo(contrato: Contrato): VerbaDoTermo[] {
  const { admissao, desligamento, base, decimoAnualJaFechado } = contrato
  const { fracao13 } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[contrato.motivo]
  const noAno = anoDaSaida(contrato)
  const { ano } = noAno
  // A 13th already closed for the year leaves nothing of that year to pay here, but the twelfths
  // of the next year below still count.
  const doAno = decimoAnualJaFechado ? 0 : avosDoDecimo(noAno).avos
  // Only a notice that crosses the new year reaches this count: an exit in 2026-12 with `fim` in
  // 2027-01 is measured against 2027.
  const doSeguinte = avosDoDecimo({ ano: ano + 1, admissao, desligamento: contrato.fim }).avos
  const semProvisao = mesesDeContrato(noAno).afastados.filter(mes => mes < mesDe(desligamento)).length
  // Sorting the two ISO dates and taking the second gives the later one, so someone admitted in
  // May counts from May and not from January. Months away before the exit month are then taken
  // off.
  const ateAqui = avosAteOMesAnterior([admissao, `${ano}-01-01`].sort()[1]!, desligamento) - semProvisao
  // The provision can't exceed what the year pays, so it drops to zero when the 13th was already
  // closed, and absences can't push it below zero.
  const formados = Math.max(0, Math.min(doAno, ateAqui))
  // Both years are added before the single rounding: with a base of 100000 and 1 + 1 twelfths this
  // gives 16667, where rounding each year apart would give 16666.
  const valor = (avos: number) => Math.round((base * avos * fracao13) / 12)
  const avos = [doAno && `${doAno}/12 de ${ano}`, doSeguinte && `${doSeguinte}/12 de ${ano + 1}`].filter(Boolean)
  return provento({
    id: 'decimo',
    rotulo: '13º salário proporcional',
    referencia: avos.join(' + ') + pelaMetade(fracao13),
    centavos: valor(doAno + doSeguinte),
    provisionadoCentavos: valor(formados),
    fonte: fonteDaBaseDoTermo(contrato) + comAProjecao(contrato),
  })
}

type Ferias = Pick<VerbaDoTermo, 'id' | 'rotulo' | 'referencia' | 'centavos' | 'fonte' | 'provisionadoCentavos'>

/**
 * The third is taken from the already rounded holiday amount, so the two printed lines agree. A
 * missing provision stays missing in the third, which is different from a provision of zero.
 */
const comOTerco = (ferias: Ferias): VerbaDoTermo[] => [
  ...provento(ferias),
  ...provento({
    id: `${ferias.id}-terco`,
    rotulo: `1/3 — ${ferias.rotulo}`,
    centavos: Math.round(ferias.centavos / 3),
    ...(ferias.provisionadoCentavos !== undefined && {
      provisionadoCentavos: Math.round(ferias.provisionadoCentavos / 3),
    }),
  }),
]

export function verbasDasFeriasVencidas({ feriasVencidas = [], base }: Contrato): VerbaDoTermo[] {
  // Runs once over all overdue periods and again over those in `emDobro`, so a doubled period is
  // paid in both lines: the second is the extra payment, not a replacement. Only the first line
  // carries a provision, equal to its full amount.
  const dos = (periodos: typeof feriasVencidas) => {
    const dias = somaDe(periodos, periodo => periodo.dias)
    const quais = periodos.map(({ de, ate, dias }) => `${diaBr(de)} a ${diaBr(ate)} (${dias} dias)`).join('; ')
    return { referencia: pluralizar(dias, 'dia', 'dias'), centavos: emAvos(base, dias), fonte: `Aquisitivo: ${quais}` }
  }
  const vencidas = dos(feriasVencidas)
  return [
    ...comOTerco({
      id: 'ferias-venc',
      rotulo: 'Férias vencidas',
      ...vencidas,
      provisionadoCentavos: vencidas.centavos,
    }),
    ...comOTerco({
      id: 'ferias-dobro',
      rotulo: 'Dobra das férias (art. 137)',
      ...dos(feriasVencidas.filter(({ emDobro }) => emDobro)),
    }),
  ]
}

export function verbasDasFeriasProporcionais(contrato: Contrato): VerbaDoTermo[] {
  const { aquisitivo, desligamento, fim, base } = contrato
  if (!aquisitivo) return []
  const { de, ate, faltas, diasJaGozados } = aquisitivo
  const { fracaoFeriasProp } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[contrato.motivo]
  const direito = diasDeDireitoPorFaltas(faltas)
  // A notice running past the end of the period would count more than 12 months; the excess
  // belongs to `doSeguinte`, so the cap keeps it from being paid twice.
  const deste = Math.min(12, avosPorFracaoDe15Dias(de, fim))
  // O aviso pode abrir um período novo, que começa sem faltas.
  const doSeguinte = avosPorFracaoDe15Dias(somarDias(ate, 1), fim)
  // Works in twelfths of a day to round only once, hence the division by 360 (30 days times 12).
  // With a base of 300000, 24 days of entitlement, 6 twelfths and 3 days taken: 24 × 6 − 36 = 108,
  // which pays 90000. One twelfth of a new period adds 30 and pays 115000. The floor of zero
  // covers the current period alone, so days taken in excess don't eat into the new one.
  const valor = (avos: number, novos = 0) => {
    const dozeAvosDeDia = Math.max(0, direito * avos - diasJaGozados * 12) + 30 * novos
    return Math.round((base * dozeAvosDeDia * fracaoFeriasProp) / 360)
  }
  const notas = [
    direito < 30 && `; ${faltas} faltas no período dão direito a ${direito} dias (art. 130)`,
    diasJaGozados > 0 && `; menos ${diasJaGozados} dias já gozados`,
  ].filter(Boolean)
  return comOTerco({
    id: 'ferias-prop',
    rotulo: 'Férias proporcionais',
    centavos: valor(deste, doSeguinte),
    referencia: `${deste}/12${doSeguinte ? ` + ${doSeguinte}/12` : ''} avos${pelaMetade(fracaoFeriasProp)}`,
    provisionadoCentavos: valor(avosAteOMesAnterior(de, desligamento)),
    fonte: `Aquisitivo desde ${diaBr(de)}${comAProjecao(contrato)}${notas.join('')}`,
  })
}
