/*
 * Checks a cash count against the balance the system expects, and judges who may sign for the
 * difference. conferirContagem turns two amounts into a signed difference, a phrase and warnings,
 * without writing anything to the ledger. The other functions work only from their arguments too:
 * one asks for a recount after a back-dated entry, one refuses an approver who is also the
 * responsible person, and one tells when a count is overdue. estadoDoCaixa reuses
 * conferirAprovador when it replays the movements.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos as brl } from '@/data/texto/dinheiro'
import { type ParametrosDoCaixa, precisaAprovacao } from './parametros'
import type { EstadoDoCaixa, MovimentoDeCaixa } from './tipos'

export const DIFERENCA_SEM_MOTIVO = 'Diferença sem explicação não fecha o dia — diga o que você encontrou.'

const AVISO_DO_SENTIDO = {
  exato: '',
  falta:
    'Falta de caixa não vira despesa nem desconto automático: desconto em salário tem regra própria (CLT art. 462) e é decisão da empresa com o jurídico. Aqui fica o registro, com data e nome.',
  sobra:
    'Sobra quase sempre é lançamento esquecido, não dinheiro que apareceu — procure o recebimento ou o troco que não foi registrado antes de aceitar. Sobra aceita NÃO é receita.',
}

interface ContagemConferida {
  ok: boolean
  erro?: string
  diferencaCentavos: number
  sentido: keyof typeof AVISO_DO_SENTIDO
  precisaAprovacao: boolean
  frase: string
  avisos: string[]
}

export function conferirContagem(pedido: {
  contadoCentavos: number
  esperadoCentavos: number
  params: ParametrosDoCaixa
}): ContagemConferida {
  const { contadoCentavos, esperadoCentavos, params } = pedido
  // Zero is a valid count, an empty drawer; NaN and infinities are refused along with the
  // negatives, before they reach the subtraction.
  if (!Number.isFinite(contadoCentavos) || contadoCentavos < 0) {
    const erro = 'O contado não pode ser negativo — se a gaveta está vazia, o contado é zero.'
    return { ok: false, erro, diferencaCentavos: 0, sentido: 'exato', precisaAprovacao: false, frase: '', avisos: [] }
  }
  // Counted minus expected, so a shortage is negative: 98_00 counted against 105_00 expected gives
  // -7_00, sentido falta, and with a limit of 5_00 it waits for approval.
  const diferenca = Math.round(contadoCentavos) - Math.round(esperadoCentavos)
  const contado = brl(contadoCentavos)
  const esperado = brl(esperadoCentavos)
  const sentido = diferenca ? (diferenca > 0 ? 'sobra' : 'falta') : 'exato'
  const frase = {
    exato: `Bateu: ${contado} na gaveta e ${esperado} no sistema.`,
    falta: `Falta ${brl(-diferenca)}: o sistema esperava ${esperado} e foram contados ${contado}.`,
    sobra: `Sobra ${brl(diferenca)}: foram contados ${contado} e o sistema esperava ${esperado}.`,
  }[sentido]
  const espera = precisaAprovacao(diferenca, params)
  // Conditions that don't hold leave '' or false in the list, and the flatMap at the end drops
  // them; an exact blind count ends with no warnings.
  const avisos = [
    AVISO_DO_SENTIDO[sentido],
    espera &&
      `Diferença acima de ${brl(params.limiteAprovacaoCentavos)}: o saldo só muda depois que OUTRA pessoa aprovar. Até lá o sistema continua mostrando o valor dele, e a divergência fica à vista.`,
    !params.contagemCega &&
      'A contagem cega está desligada neste ambiente: quem conta vê o esperado antes de digitar, e uma contagem que confere contra o número da tela prova pouco.',
  ].flatMap(aviso => aviso || [])
  return { ok: true, diferencaCentavos: diferenca, sentido, precisaAprovacao: espera, frase, avisos }
}

/** A diferença da contagem fica no saldo: o que já faltava nela, lançado depois com o dia certo, sai duas vezes. */
export function avisoDaContagemQueJaHouve(
  { ultimaContagem }: EstadoDoCaixa,
  { tipo, dia }: Pick<MovimentoDeCaixa, 'tipo'> & { dia?: Dia },
): string[] {
  // Strictly earlier days only: an entry dated on the day of the count gets no warning.
  if (!ultimaContagem || !dia || dia >= ultimaContagem.dia || tipo === 'abertura' || tipo === 'acerto') return []
  return [
    `Este caixa foi contado em ${diaBr(ultimaContagem.dia)}, depois deste dia: o saldo pode ter mudado duas vezes pelo mesmo dinheiro. Conte-o de novo.`,
  ]
}

interface Aprovacao {
  aprovador: string
  aprovadorUid?: string
  responsavel: string
  responsavelUid?: string
}

export function conferirAprovador({ aprovador, aprovadorUid, responsavel, responsavelUid }: Aprovacao): {
  ok: boolean
  erro?: string
} {
  const nome = aprovador.trim().toLowerCase()
  if (!nome) return { ok: false, erro: 'Diga quem está aprovando.' }
  // Without the !! test, two people with no uid would match as undefined === undefined. An equal
  // name is enough to refuse, ignoring case and outer spaces, even when the uids differ.
  const ehOMesmo = (!!aprovadorUid && aprovadorUid === responsavelUid) || nome === responsavel.trim().toLowerCase()
  if (!ehOMesmo) return { ok: true }
  return {
    ok: false,
    erro: 'Quem lançou não aprova o próprio lançamento. A aprovação existe para colocar outra pessoa olhando a diferença — assinada pela mesma pessoa, ela é enfeite.',
  }
}

export function cobrancaDeContagem(
  { aberto, aberturaEm, ultimaContagem }: EstadoDoCaixa,
  hoje: Dia,
  params: ParametrosDoCaixa,
): { atrasada: boolean; dias: number; frase: string | null } {
  // Days run from the last count, or from the opening if there was none; a closed caixa gives 0
  // and is not chased. With the limit at 7, day 7 is still on time and day 8 is late.
  const dias = (aberto && diasEntre(ultimaContagem?.dia ?? diaNoFuso(aberturaEm), hoje)) || 0
  if (dias <= Math.max(0, params.diasSemContarParaCobrar)) return { atrasada: false, dias, frase: null }
  const frase = ultimaContagem
    ? `Última contagem há ${dias} dia(s). Conte o dinheiro e feche o dia.`
    : `O caixa foi aberto há ${dias} dia(s) e nunca foi contado.`
  return { atrasada: true, dias, frase }
}
