/*
 * Turns one invoice into a dated list of what happened to it, from creation to payment, credit
 * notes and cancellation. Eight small functions share the Eventos signature, each reading its own
 * fields and building entries through evento, which drops whatever has no date.
 * linhaDoTempoDaFatura runs them all, joins the results and sorts them by lugarNoTempo, so no
 * function has to order its own output.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { EntradaDoHistorico, Mudanca } from '@/data/lancamentos/trilhas'
import { entradasDoHistorico } from '@/financeiro/lixeira/exclusaoDoLancamento'
import { quandoDaEtapa } from '../../cobrar/regua'
import { recebimentosDaFatura } from '../../fatura/dinheiroDaFatura'
import { comoLista, ehNumero } from '../../fatura/leitura'
import { rotuloDoMotivoDaNota } from '../../fatura/notaDeCredito'
import type { Fatura } from '../../tipos'

export interface EventoDaFatura {
  /** Um instante ou, quando só ele se guardou, um dia. */
  em: string
  titulo: string
  detalhe: string | null
  quem: string | null
  tom: 'marca' | 'neutro' | 'perigo' | 'atencao' | 'bom'
  centavos: number | null
}

type Detalhes = Partial<Omit<EventoDaFatura, 'em' | 'titulo'>>
type Eventos = (fatura: Fatura & { criadoEm?: unknown }) => EventoDaFatura[]

/**
 * Returns a list of zero or one entry, so callers can spread or flatMap it without testing for a
 * date first. A plain day is kept as a day and anything else goes through paraISO; if nothing
 * usable comes out, the entry is dropped. An empty detalhe or quem becomes null, while ?? keeps an
 * amount of 0.
 */
function evento(quando: unknown, titulo: string, { detalhe, quem, tom, centavos }: Detalhes = {}): EventoDaFatura[] {
  const em = ehDiaIso(quando) ? quando : paraISO(quando)
  if (!em) return []
  return [
    { em, titulo, detalhe: detalhe || null, quem: quem || null, tom: tom ?? 'neutro', centavos: centavos ?? null },
  ]
}

const unir = (separador: string, ...partes: unknown[]) => partes.filter(Boolean).join(separador)

const ORIGENS = new Map([
  ['recorrencia', 'pelo faturamento recorrente do contrato'],
  ['conciliacao', 'pela conciliação bancária'],
])

/**
 * The first match wins: a measurement, then an import, then a known origem, and last the contract.
 * An invoice with origem 'recorrencia' and a contratoId therefore reads as recurring billing, not
 * as merely made from the contract.
 */
function deOndeVeio({ medicaoId, importacao, origem = '', contratoId }: Fatura): string {
  if (medicaoId) return 'pela medição do contrato'
  if (importacao) return `importada (${String(importacao.origem).toUpperCase()})`
  return ORIGENS.get(origem) ?? (contratoId ? 'a partir do contrato' : 'lançada à mão (avulsa)')
}

const nascimento: Eventos = fatura => {
  const { criadoEm, numero, numeradaEm, dataEmissao } = fatura
  const origem: Detalhes = { tom: 'marca', detalhe: deOndeVeio(fatura) }
  // A forecast invoice has not been issued yet, so it gets only the creation entry, even if it
  // carries a dataEmissao.
  if (faturaPrevista(fatura)) return evento(criadoEm, 'Criada como prevista (rascunho)', origem)
  return [
    ...evento(criadoEm, 'Criada', origem),
    ...evento(numeradaEm || dataEmissao, numero ? `Emitida — nº ${numero}` : 'Emitida', {
      tom: 'marca',
      detalhe: dataEmissao && `data de emissão ${diaBr(dataEmissao)}`,
    }),
  ]
}

const envios: Eventos = fatura =>
  comoLista(fatura.envios).flatMap(({ em, ok, paraMascarado, erro, porNome: quem }) =>
    ok
      ? evento(em, 'Enviada ao cliente por e-mail', { quem, detalhe: `para ${paraMascarado || '—'}` })
      : evento(em, 'Envio ao cliente FALHOU', { quem, detalhe: erro, tom: 'perigo' }),
  )

const cobrancas: Eventos = ({ cobrancas: guardadas, ultimaCobranca, tentativasCobranca }) => {
  const automaticas = comoLista(guardadas).flatMap(({ em, etapa, situacao, canais, canaisFalhos }) =>
    evento(em, situacao === 'pulada' ? 'Etapa da régua pulada' : 'Cobrança automática enviada', {
      tom: canaisFalhos?.length ? 'atencao' : 'neutro',
      detalhe: unir(
        ' · ',
        ehNumero(etapa) ? quandoDaEtapa({ dias: Number(etapa) }) : etapa,
        canais?.join(' + '),
        canaisFalhos?.length && `falhou: ${canaisFalhos.join(', ')}`,
      ),
    }),
  )
  // ultimaCobranca may point to an automatic charge already listed, so it adds a manual entry only
  // when no automatic one falls on the same local day. An automatic charge at 2026-03-13T11:05Z
  // and ultimaCobranca 2026-03-13 give one entry.
  if (automaticas.some(({ em }) => diaNoFuso(em) === diaNoFuso(ultimaCobranca))) return automaticas
  const detalhe = tentativasCobranca ? `${tentativasCobranca} tentativa(s) ao todo` : null
  return [...automaticas, ...evento(ultimaCobranca, 'Cobrança registrada à mão', { detalhe })]
}

const recebimentos: Eventos = fatura =>
  recebimentosDaFatura(fatura).flatMap(({ em, forma, encargosCentavos, valorCentavos: centavos }) =>
    evento(em, 'Recebimento', {
      tom: 'bom',
      centavos,
      detalhe: unir(' · ', forma, encargosCentavos && 'inclui juros/multa'),
    }),
  )

/**
 * Types absent here get undefined, which evento turns into 'neutro'.
 */
const TOM_DO_HISTORICO: Partial<Record<EntradaDoHistorico['tipo'], EventoDaFatura['tom']>> = {
  estorno: 'atencao',
  cancelamento: 'perigo',
  exclusao: 'perigo',
}

/**
 * With neither an old nor a new value, only the field name is shown; with one of them, the other
 * side becomes a dash.
 */
const textoDaMudanca = ({ campo, de, para }: Mudanca) =>
  de || para ? `${campo}: ${de || '—'} → ${para || '—'}` : campo

/**
 * For an estorno the amount comes from the record in estornos with the same em as the entry; other
 * kinds show none.
 */
const historico: Eventos = ({ correcoes, estornos, exclusao, restauracoes, cancelamento }) =>
  entradasDoHistorico({ correcoes, estornos, exclusao, restauracoes, cancelamento }).flatMap(entrada =>
    evento(entrada.em, entrada.tipo === 'estorno' ? 'Baixa desfeita' : entrada.titulo, {
      quem: entrada.por,
      tom: TOM_DO_HISTORICO[entrada.tipo],
      detalhe: unir(' — ', entrada.motivo, entrada.mudancas?.map(textoDaMudanca).join('; ')),
      centavos: entrada.tipo === 'estorno' ? estornos?.find(({ em }) => em === entrada.em)?.valorPagoCentavos : null,
    }),
  )

/**
 * A cancelled note keeps its own entry and gains a second one; without cancelada the second evento
 * receives undefined and yields nothing.
 */
const creditos: Eventos = fatura =>
  comoLista(fatura.notasCredito).flatMap(({ seq, em, descricao, motivo, por, valorCentavos: centavos, cancelada }) => [
    ...evento(em, `Nota de crédito nº ${seq}`, {
      detalhe: descricao || rotuloDoMotivoDaNota(motivo),
      quem: por,
      tom: 'atencao',
      centavos,
    }),
    ...evento(cancelada?.em, `Nota de crédito nº ${seq} cancelada`, {
      detalhe: cancelada?.motivo,
      quem: cancelada?.por,
    }),
  ])

const disputa: Eventos = ({ contestacao }) => {
  if (!contestacao) return []
  const { em, motivo: detalhe, por: quem, valorCentavos: centavos, resolvidaEm, resolvidaPor } = contestacao
  return [
    ...evento(em, 'Contestada pelo cliente', { detalhe, quem, centavos, tom: 'atencao' }),
    ...evento(resolvidaEm, 'Contestação resolvida', { quem: resolvidaPor }),
  ]
}

/**
 * Speaks only when both cancelamento and exclusao are absent, since those go through historico and
 * the cancellation would show twice.
 */
const cancelamentoAntigo: Eventos = ({ cancelamento, exclusao, canceladaEm, canceladaPor: quem }) =>
  cancelamento || exclusao
    ? []
    : evento(canceladaEm, 'Cancelada', { detalhe: 'cancelamento antigo, sem motivo registrado', quem, tom: 'perigo' })

/** Um dia sem hora conta no fim dele, para o recebimento não vir antes da emissão da mesma manhã; a emissão, no começo. */
const lugarNoTempo = ({ em, tom }: EventoDaFatura): number =>
  ehDiaIso(em) ? (fimDoDiaNoFuso(em) ?? 0) - (tom === 'marca' ? 86_399_000 : 0) : Date.parse(em)

/**
 * The sort is stable, so entries with the same moment stay in the order of this list of functions.
 */
export const linhaDoTempoDaFatura: Eventos = fatura =>
  [nascimento, envios, cobrancas, recebimentos, historico, creditos, disputa, cancelamentoAntigo]
    .flatMap(eventos => eventos(fatura))
    .sort((a, b) => lugarNoTempo(a) - lugarNoTempo(b))
