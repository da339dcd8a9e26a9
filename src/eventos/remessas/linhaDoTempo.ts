/*
 * Tells what happened to one diária's payment, oldest first. Raw items are gathered from the
 * remessas that contain the diária, from what the bank answered in each, and from the hand-made
 * steps stored on the presença. A closing item is added when the diária is paid but no item
 * gathered so far says so. Items carry a numeric time and a rank until the final sort, which drops
 * both. Pix keys are masked here too, independently of the timeline.
 */
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import type { PassoDoPagamento, PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { etiquetaDaDiaria, nomeDaRemessa } from './estadoDasDiarias'

export interface ItemDaLinhaDoTempo {
  /** Vazio, não se sabe quando. */
  em: string
  texto: string
  tom: 'neutro' | 'aviso' | 'bom' | 'ruim'
}

const PASSOS: Readonly<Record<PassoDoPagamento['acao'], string>> = {
  devolvida: 'Devolvida à fila',
  paga_manual: 'Marcada como paga',
  desfeita: 'De volta à espera do banco',
}

/**
 * The two extra fields serve the sort alone: quando is 0 when the time is unknown, and ordem
 * decides between equal times.
 */
type Crua = ItemDaLinhaDoTempo & { quando: number; ordem: number }

/**
 * Ranks for equal times, undated items included: an undated closing item (3) comes before an
 * undated cancellation (9).
 */
const ENTRADA = 0
const VEREDICTO = 1
const REPARO = 2
const FIM = 3
const CANCELAMENTO = 9

const item = (em: unknown, ordem: number, tom: ItemDaLinhaDoTempo['tom'], texto: string): Crua => {
  const quando = paraMs(em) ?? 0
  return { em: quando ? dataHoraBr(quando) : '', quando, ordem, tom, texto }
}

function daRemessa(presenca: PresencaDeEvento, remessa: RemessaDeEvento): Crua[] {
  const { id, nsa, data, status, criadoEm, conciliacao, semArquivo } = remessa
  const etiqueta = etiquetaDaDiaria(remessa, presenca.id)
  const itens = [
    item(
      criadoEm,
      ENTRADA,
      'neutro',
      semArquivo
        ? `Diária ${nomeDaRemessa(remessa)}`
        : `Entrou na remessa NSA ${nsa}${data ? ` (pagamento em ${diaBr(data)})` : ''}${etiqueta ? ` · Pix ${etiqueta}` : ''}`,
    ),
  ]
  if (status === 'cancelada') itens.push(item(null, CANCELAMENTO, 'aviso', `A remessa NSA ${nsa} foi cancelada`))
  // The bank's answers are stored per Pix label, so without a label or an answer the story of this
  // remessa ends here.
  const entrada = etiqueta ? conciliacao?.[etiqueta] : undefined
  if (!entrada) return itens
  const { situacao, motivo, arquivo, dataRealISO, reparo, em } = entrada
  const origem = arquivo ? ` (arquivo ${arquivo})` : ''
  if (situacao === 'pago')
    itens.push(item(em, VEREDICTO, 'bom', `Banco: PAGO${dataRealISO ? ` em ${diaBr(dataRealISO)}` : ''}${origem}`))
  else if (situacao === 'rejeitado')
    itens.push(
      item(
        em,
        VEREDICTO,
        'ruim',
        `Banco: RECUSOU — ${motivo}${reparo?.automatico ? ' — a diária voltou para a fila' : ''}${origem}`,
      ),
    )
  else if (situacao) itens.push(item(em, VEREDICTO, 'aviso', `Banco: agendado — ${motivo}${origem}`))
  // The same manual act can be recorded both in the remessa's reparo and in the presença's
  // history. The history wins, otherwise the act would show twice.
  const noHistorico = presenca.pagamentoHistorico?.some(passo => passo.remessaId === id)
  if (reparo && !reparo.automatico && !noHistorico) {
    const devolvida = reparo.acao === 'devolvida'
    const porque = reparo.motivo ? ` — ${reparo.motivo}` : ''
    itens.push(
      item(
        reparo.em,
        REPARO,
        devolvida ? 'aviso' : 'bom',
        `${devolvida ? 'Devolvida à fila' : 'Marcada como paga'} por ${reparo.porNome}${porque}`,
      ),
    )
  }
  return itens
}

/** Da entrada na primeira remessa até o pagamento, o que aconteceu a uma diária. */
export function linhaDoTempoDoPagamento(
  presenca: PresencaDeEvento,
  remessas: readonly RemessaDeEvento[],
): ItemDaLinhaDoTempo[] {
  const itens = remessas
    .filter(({ presencaIds }) => presencaIds.includes(presenca.id))
    .flatMap(remessa => daRemessa(presenca, remessa))
  for (const { acao, em, porNome, nsa, motivo } of presenca.pagamentoHistorico ?? []) {
    const texto = `${PASSOS[acao]} por ${porNome}${nsa ? ` (NSA ${nsa})` : ''}${motivo ? ` — ${motivo}` : ''}`
    itens.push(item(em, REPARO, acao === 'paga_manual' ? 'bom' : 'aviso', texto))
  }
  // Runs after the remessas and the history are in, because an earlier 'bom' item already tells of
  // the payment.
  if (presenca.pagamento === 'pago' && !itens.some(({ tom }) => tom === 'bom')) {
    const texto = presenca.pagamentoConfirmadoPeloBanco
      ? 'Paga — confirmada pelo banco'
      : 'Paga — baixa dada à mão (Liquidar)'
    itens.push(item(presenca.pagoEm, FIM, 'bom', texto))
  }
  // Unknown times go to the end, not to 1970. Two of them never reach the subtraction, since 0 ===
  // 0 falls to ordem first; Infinity - Infinity would give NaN.
  const semHora = (quando: number) => quando || Number.POSITIVE_INFINITY
  return itens
    .sort((a, b) => (a.quando === b.quando ? a.ordem - b.ordem : semHora(a.quando) - semHora(b.quando)))
    .map(({ em, texto, tom }) => ({ em, texto, tom }))
}

/** O bastante para a pessoa reconhecer a sua. */
export function mascararChavePix(chave: string | null | undefined): string {
  const limpa = chave?.trim() ?? ''
  if (!limpa) return '—'
  const [nome = '', dominio] = limpa.split('@')
  if (dominio) return `${nome.slice(0, 2)}${'*'.repeat(Math.max(1, nome.length - 2))}@${dominio}`
  const digitos = limpa.replace(/\D/g, '')
  // Ten digits or more keep the last four: '+5511987654321' has 13 digits and becomes nine
  // asterisks and 4321, its punctuation dropped.
  if (digitos.length >= 10) return '*'.repeat(digitos.length - 4) + digitos.slice(-4)
  return `${limpa.slice(0, 3)}${'*'.repeat(Math.max(1, limpa.length - 6))}${limpa.slice(-3)}`
}
