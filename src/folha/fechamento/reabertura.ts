/*
 * Reopens a closed payroll sheet, either whole or for one person, and prepares what is needed to
 * close it again without losing what was paid. The functions do not change their input: they
 * return the fields to write, a copy to store, or a refusal with its message. A whole-sheet
 * reopening sets reabertaEm, while a personal one leaves the sheet closed and adds an id to
 * pessoasReabertas; the first excludes the second. Copies of the paid version must be taken before
 * the new closing replaces the lines, because they are built from the sheet as it stands. Each
 * step is appended to a history that is carried over when the sheet closes again.
 */
import type { Dia } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { custamOMesmo } from '../contas/custoDaLinhaDaFolha'
import {
  type CabecalhoDaFolha,
  type CorpoDaFolha,
  type EntradaDoHistoricoDaFolha,
  type FolhaFechada,
  type LinhaDaFolhaFechada,
  linhaDaPessoa,
  pessoaReabertaNaFolha,
  pessoasReabertasDaFolha,
  type VersaoDaFolhaFechada,
} from '../folhaFechada'
import { type Montagem, montado, recusado } from '../montagem'
import { historicoDaFolha, ultimaReaberturaDaPessoa } from './historico'
import { comTotais } from './montarFolhaFechada'
import { type LinhaReaberta, oQueSePagouAntes, type ParteDoPagamento, pagaAteODia } from './partesDoPagamento'

/**
 * Counted after trimming, so spaces do not help to reach it. Text above the maximum is cut, not
 * refused.
 */
export const MINIMO_LETRAS_DO_MOTIVO = 10
export const MAXIMO_LETRAS_DO_MOTIVO = 1000
const NAO_ESTA_FECHADA = 'Esta folha não está fechada.'
export const PESSOA_NAO_REABERTA = 'Esta pessoa não está reaberta nesta folha.'
export const PESSOA_FORA_DA_CONTA =
  'A conta de agora não tem esta pessoa (desligada antes do mês, ou fora da empresa): confira a ficha antes de fechar.'
const REABERTURA_SEM_DONO = 'Sem o nome de quem reabre, a reabertura não fica com dono.'

type Talvez<T> = T | null | undefined
/**
 * The id is kept apart from the body because it is derived from the instant being preserved, which
 * makes storing the same version twice harmless.
 */
export type VersaoAGuardar = { id: string; corpo: Omit<VersaoDaFolhaFechada, 'id'> }

/**
 * Blank names become an empty string, which the callers treat as missing: they refuse or put a
 * placeholder.
 */
export const nomeGuardado = (nome: string): string => nome.trim().slice(0, 120)

const motivoCurto = (numero: string) =>
  recusado(
    `Escreva o motivo com pelo menos ${MINIMO_LETRAS_DO_MOTIVO} letras: é ele que explica, depois, por que ${numero} mudou.`,
  )

/**
 * Using satisfies checks the shape but keeps motivo typed as a plain string, so its length can be
 * read without a null check. pessoas stays null for a whole sheet and is overwritten when one
 * person is reopened.
 */
const passoDaReabertura = (motivo: string, quem: string, em: string) =>
  ({
    tipo: 'reaberta',
    em,
    por: nomeGuardado(quem),
    motivo: motivo.trim().slice(0, MAXIMO_LETRAS_DO_MOTIVO),
    pessoas: null,
    liquidoCentavos: null,
  }) satisfies EntradaDoHistoricoDaFolha

export function reabrirFolha(
  fechada: Talvez<CabecalhoDaFolha>,
  motivo: string,
  quem: string,
  agora: string,
): Montagem<Pick<CabecalhoDaFolha, 'reabertaEm' | 'reabertaPor' | 'reaberturaMotivo' | 'historico'>> {
  // The step is built before the checks so that they measure the trimmed text that will be stored,
  // not the raw input.
  const passo = passoDaReabertura(motivo, quem, agora)
  if (!fechada?.fechadaEm) return recusado(NAO_ESTA_FECHADA)
  if (fechada.reabertaEm) return recusado('Esta folha já está reaberta.')
  if (passo.motivo.length < MINIMO_LETRAS_DO_MOTIVO) return motivoCurto('o número')
  if (!passo.por) return recusado(REABERTURA_SEM_DONO)
  // historicoDaFolha is read before the new fields exist, so the closing being reopened comes
  // ahead of this step.
  const historico = [...historicoDaFolha(fechada), passo]
  return montado({ reabertaEm: agora, reabertaPor: passo.por, reaberturaMotivo: passo.motivo, historico })
}

export function reabrirPessoaNaFolha(
  fechada: Talvez<FolhaFechada>,
  funcionarioId: string,
  motivo: string,
  quem: string,
  agora: string,
): Montagem<Pick<CabecalhoDaFolha, 'pessoasReabertas' | 'ultimaReaberturaPessoal' | 'historico'>> {
  const passo = passoDaReabertura(motivo, quem, agora)
  // Looked up before the sheet is known to exist, but used only after the checks below have
  // passed.
  const linha = linhaDaPessoa(fechada, funcionarioId)
  if (!fechada?.fechadaEm) return recusado(NAO_ESTA_FECHADA)
  if (fechada.reabertaEm)
    return recusado('A folha da empresa inteira já está reaberta: corrija e feche de novo por ela.')
  if (!linha) return recusado('Esta pessoa não está nesta folha fechada — não há o que reabrir dela.')
  // This refusal also keeps pessoasReabertas free of duplicates, since the id is simply appended
  // further down.
  if (pessoaReabertaNaFolha(fechada, funcionarioId))
    return recusado(`${linha.funcionarioNome.trim() || 'Esta pessoa'} já está reaberta nesta folha.`)
  if (passo.motivo.length < MINIMO_LETRAS_DO_MOTIVO) return motivoCurto('o número dela')
  if (!passo.por) return recusado(REABERTURA_SEM_DONO)
  const nome = nomeGuardado(linha.funcionarioNome) || 'Colaborador'
  // ultimaReaberturaPessoal holds just the latest reopening and is replaced by the next one; the
  // history is what keeps the earlier ones.
  const corpo = {
    pessoasReabertas: [...pessoasReabertasDaFolha(fechada), funcionarioId],
    ultimaReaberturaPessoal: { funcionarioId, nome, em: agora, por: passo.por, motivo: passo.motivo },
    historico: [...historicoDaFolha(fechada), { ...passo, pessoas: 1, funcionarioId, pessoa: nome }],
  }
  return montado(corpo)
}

// O id vem do instante que a versão preserva: guardada duas vezes, cai no mesmo documento.
const idDaVersao = (id: string, instante: string) => `${id}__v${soDigitos(instante).slice(0, 17)}`

/**
 * Totals are recomputed from the lines received, so a copy made for one person carries her totals
 * and not those of the sheet.
 */
const copiaDoPago = (
  { competencia, empresaId, fechadaEm, fechadaPor, pagamentoEm }: FolhaFechada,
  linhas: LinhaDaFolhaFechada[],
  reabertura: { em: string; por?: Talvez<string>; motivo?: Talvez<string> },
  quem: string,
  agora: string,
): VersaoAGuardar['corpo'] => ({
  competencia,
  empresaId,
  fechadaEm,
  fechadaPor: fechadaPor || '—',
  pagamentoEm,
  ...comTotais(linhas),
  reabertaEm: reabertura.em,
  reabertaPor: reabertura.por || '—',
  reaberturaMotivo: reabertura.motivo ?? '',
  guardadaEm: agora,
  guardadaPor: nomeGuardado(quem) || '—',
})

export function versaoAntesDaReabertura(
  fechada: Talvez<FolhaFechada>,
  id: string,
  quem: string,
  agora: string,
): VersaoAGuardar | null {
  // A copy is due only for a reopened sheet that was closed and has lines. Its id uses fechadaEm,
  // so retrying after a failed closing writes to the same document.
  if (!fechada?.reabertaEm || !fechada.fechadaEm || !fechada.linhas.length) return null
  const reabertura = { em: fechada.reabertaEm, por: fechada.reabertaPor, motivo: fechada.reaberturaMotivo }
  return { id: idDaVersao(id, fechada.fechadaEm), corpo: copiaDoPago(fechada, fechada.linhas, reabertura, quem, agora) }
}

export function versaoDaPessoaAntesDeFechar(
  fechada: Talvez<FolhaFechada>,
  id: string,
  funcionarioId: string,
  quem: string,
  agora: string,
): VersaoAGuardar | null {
  const linha = linhaDaPessoa(fechada, funcionarioId)
  const reabertura = ultimaReaberturaDaPessoa(fechada, funcionarioId)
  if (!fechada || !linha || !reabertura || !pessoaReabertaNaFolha(fechada, funcionarioId)) return null
  // The reopening instant is used here because closing one person again does not change the
  // sheet's fechadaEm: a second reopening would otherwise overwrite the first copy. The person's
  // id separates two people reopened at the same instant.
  return {
    id: `${idDaVersao(id, reabertura.em)}__${funcionarioId}`,
    corpo: copiaDoPago(fechada, [linha], reabertura, quem, agora),
  }
}

/** Ao fechar de novo só para as pessoas marcadas, as outras ficam com a linha que foi paga. */
export function manterLinhasPagas(
  novo: CorpoDaFolha,
  anterior: Talvez<FolhaFechada>,
  escolhidos: Talvez<ReadonlySet<string>>,
): CorpoDaFolha {
  // No set means everyone was marked, so the new count stands. An empty set is different: it marks
  // nobody, and the paid lines come back.
  if (!escolhidos || !anterior) return novo
  const pagas = new Map(anterior.linhas.map(linha => [linha.funcionarioId, linha]))
  const naConta = new Set(novo.linhas.map(linha => linha.funcionarioId))
  // The paid line wins only if the person is unmarked and was paid before. An unmarked newcomer
  // has no entry in pagas, so the || falls through to the new line.
  const linhas = novo.linhas.map(
    linha => (!escolhidos.has(linha.funcionarioId) && pagas.get(linha.funcionarioId)) || linha,
  )
  // People who were paid but are absent from the new count would vanish from the sheet and its
  // totals; they are appended at the end.
  const quemSaiu = anterior.linhas.filter(linha => !naConta.has(linha.funcionarioId))
  // comTotais has to be spread last, otherwise the totals of the full new count would remain
  // beside the mixed lines.
  return { ...novo, ...comTotais([...linhas, ...quemSaiu]) }
}

export function limparReaberturaAoFechar(novo: CorpoDaFolha, anterior: Talvez<CabecalhoDaFolha>): CorpoDaFolha {
  if (!anterior?.reabertaEm) return novo
  const semReabertura = { reabertaEm: null, reabertaPor: null, reaberturaMotivo: null, pessoasReabertas: [] }
  // The history stored here stops at the reopening. The new closing is not added, because
  // historicoDaFolha derives it from the sheet when read; adding it here too would risk counting
  // it twice.
  return { ...novo, ...semReabertura, historico: historicoDaFolha(anterior) }
}

/** O que a pessoa reaberta sozinha já recebeu nesta folha. */
export function oQueJaSePagouAPessoa(fechada: FolhaFechada, { funcionarioId, r }: LinhaDaFolhaFechada): LinhaReaberta {
  // liquido is the person's whole net in the paid line, including any parts listed in pagoAntes.
  const { liquido: centavos, pagoAntes, diferencaEm } = r
  const reabertaEm = ultimaReaberturaDaPessoa(fechada, funcionarioId)?.em
  return { centavos, dia: fechada.pagamentoEm, reabertaEm, pagoAntes, diferencaEm }
}

interface DiasDaPessoa {
  /** O dia em que ela recebe o que falta; sem ele, recebe com os outros. */
  diferencaEm?: Dia | null
  /** Quando a folha se terá pago, se ninguém disse o dia. */
  diaProvavel?: Dia | null
}

/**
 * Takes one person's line from a fresh count, notes on it what she has already received, and puts
 * it in place of the old one. The other lines stay as they were paid, even if the fresh count
 * differs for them.
 */
export function fecharDeNovoPessoa(
  fechada: Talvez<FolhaFechada>,
  novoFechamento: Pick<CorpoDaFolha, 'linhas' | 'ressalvas' | 'fechadaPor' | 'fechadaEm'>,
  funcionarioId: string,
  { diferencaEm, diaProvavel }: DiasDaPessoa = {},
): Montagem<
  ReturnType<typeof comTotais> &
    Pick<CabecalhoDaFolha, 'pessoasReabertas' | 'ressalvas' | 'historico' | 'pagaAte' | 'custaDesde'>
> {
  const refeita = linhaDaPessoa(novoFechamento, funcionarioId)
  const paga = linhaDaPessoa(fechada, funcionarioId)
  // A day equal to everyone's payment day is not a separate day, so it is dropped. Spreading null
  // later adds nothing.
  const comODia = diferencaEm && diferencaEm !== fechada?.pagamentoEm ? { diferencaEm } : null
  const jaPago =
    fechada &&
    paga &&
    oQueSePagouAntes(
      diferencaEm ?? fechada.pagamentoEm,
      { ...oQueJaSePagouAPessoa(fechada, paga), diaProvavel },
      refeita?.r.liquido,
    )
  // The order of the spreads matters: what was paid before and the separate day must override
  // whatever the fresh count brought. If the person is not in that count, nova stays undefined and
  // is refused below.
  const nova = refeita && { ...refeita, r: { ...refeita.r, ...jaPago, ...comODia } }
  const por = nomeGuardado(novoFechamento.fechadaPor)
  if (!fechada || !pessoaReabertaNaFolha(fechada, funcionarioId)) return recusado(PESSOA_NAO_REABERTA)
  if (!nova) return recusado(PESSOA_FORA_DA_CONTA)
  if (!por) return recusado('Sem o nome de quem fecha, o fechamento não fica com dono.')
  const { ressalvas = [] } = fechada
  // liquidoCentavos records her full new net, not the difference still to be paid.
  const passo: EntradaDoHistoricoDaFolha = {
    tipo: 'fechada',
    em: novoFechamento.fechadaEm,
    por,
    motivo: null,
    pessoas: 1,
    liquidoCentavos: nova.r.liquido,
    funcionarioId,
    pessoa: nomeGuardado(nova.funcionarioNome) || 'Colaborador',
  }
  const linhas = fechada.linhas.map(linha => (linha.funcionarioId === funcionarioId ? nova : linha))
  // Old caveats are kept and new ones join only if their text is not there yet. pagaAte is written
  // only when she has a day of her own, and custaDesde only when the change of line alters the
  // cost; otherwise those keys are left out, so a merge does not touch the stored values.
  const corpo = {
    ...comTotais(linhas),
    pessoasReabertas: pessoasReabertasDaFolha(fechada).filter(id => id !== funcionarioId),
    ressalvas: [
      ...ressalvas,
      ...novoFechamento.ressalvas.filter(({ texto }) => !ressalvas.some(r => r.texto === texto)),
    ],
    historico: [...historicoDaFolha(fechada), passo],
    ...(comODia && { pagaAte: pagaAteODia(comODia.diferencaEm, fechada) }),
    ...(!custamOMesmo(fechada.linhas, linhas) && { custaDesde: novoFechamento.fechadaEm }),
  }
  return montado(corpo)
}

/** O dia de todos foi corrigido, ou só agora se disse: é também o da parte que quem se fechou de novo já tinha recebido nele. */
export const comODiaCorrigido = (fechada: FolhaFechada, novoDia: Dia): LinhaDaFolhaFechada[] =>
  fechada.linhas.map(linha => {
    const { pagoAntes } = linha.r
    // With a known payment day, a part belongs to everyone's day if the dates match. Without one,
    // only parts marked with an assumed day qualify.
    const eraODeTodos = ({ em, diaSuposto }: ParteDoPagamento) =>
      fechada.pagamentoEm ? em === fechada.pagamentoEm : diaSuposto
    // The part is rebuilt without diaSuposto, since its day is now known. If everyone's day moves
    // from 5 to 8 June, a part dated the 5th becomes the 8th, while one dated the 12th stays.
    const corrigir = (parte: ParteDoPagamento) =>
      eraODeTodos(parte) ? { em: novoDia, centavos: parte.centavos } : parte
    return pagoAntes ? { ...linha, r: { ...linha.r, pagoAntes: pagoAntes.map(corrigir) } } : linha
  })
