/*
 * Decides what a night report still lacks, which state changes it accepts and how its history is
 * told, without touching storage. The transitions leave their input alone and return either a
 * reason for refusal or a patch that the caller has to save. The blocking items found by the check
 * are handed to the closing step, which does not work them out itself. A correction needs a closed
 * report first: reopening appends an open entry to `alteracoes`, concluding completes that same
 * last entry, and the trail is later written from these entries.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraInteira } from '@/data/calendario/textos'
import { justificativaValida, MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import { TRATAMENTOS_DOS_RISCOS } from '../textos/textosDoRelatorio'
import type {
  ConteudoDoRelatorio,
  CorrecaoDoRelatorio,
  FotoDoRelatorio,
  OcorrenciaDoEvento,
  PresencaNoRelatorio,
  RelatorioDaNoite,
} from '../tiposDaNoite'
import { diferencasEntreVersoes, type FotosDasVersoes } from './diferencasEntreVersoes'

export const RISCOS_PADRAO: readonly string[] = Object.keys(TRATAMENTOS_DOS_RISCOS)

/**
 * `null` means not answered yet, which the check tells apart from 0 and `false`. The risks are
 * copied so that changing one report's list cannot alter the shared default. `versao` is left out,
 * which is why readers fall back to 1.
 */
export const relatorioPadrao = (eventoId: string, clienteId: string | null = null): ConteudoDoRelatorio => ({
  eventoId,
  clienteId,
  publicoAproximado: null,
  equipamentos: [],
  riscos: [...RISCOS_PADRAO],
  dinamica: { briefingAs: null, rondaBanheiros: true, texto: '' },
  houveFurto: null,
  houveAchados: null,
  achados: [],
  apreensoes: [],
  ocorrenciasTipo: {},
  ocorrenciasRevisadas: {},
  encerramento: { gerenciaEncerrouAs: null, varreduraAs: null, texto: '' },
  coordenacao: { operacional: '', geral: '', administrativo: '' },
  efetivoConfirmado: null,
  assinatura: null,
  status: 'rascunho',
})

/** O relatório inteiro, também de um registro a que faltem partes. */
export function normalizarRelatorio(
  guardado: Partial<RelatorioDaNoite> | null | undefined,
  eventoId: string,
): ConteudoDoRelatorio {
  // With no record at all the plain default is returned, still without `versao` or `alteracoes`.
  const padrao = relatorioPadrao(eventoId, guardado?.clienteId ?? null)
  if (!guardado) return padrao
  // Defaults come first, stored fields over them, and the `eventoId` argument over both. The three
  // nested objects are merged field by field, so an old record with part of `dinamica` keeps the
  // defaults for the rest. Lists are taken whole: a stored empty `riscos` stays empty, as `??`
  // replaces just null and undefined.
  return {
    ...padrao,
    ...guardado,
    eventoId,
    equipamentos: guardado.equipamentos ?? padrao.equipamentos,
    riscos: guardado.riscos ?? padrao.riscos,
    dinamica: { ...padrao.dinamica, ...guardado.dinamica },
    encerramento: { ...padrao.encerramento, ...guardado.encerramento },
    coordenacao: { ...padrao.coordenacao, ...guardado.coordenacao },
    achados: guardado.achados ?? [],
    apreensoes: guardado.apreensoes ?? [],
    ocorrenciasTipo: guardado.ocorrenciasTipo ?? {},
    ocorrenciasRevisadas: guardado.ocorrenciasRevisadas ?? {},
    status: guardado.status ?? 'rascunho',
    versao: guardado.versao ?? 1,
    alteracoes: guardado.alteracoes ?? [],
  }
}

/** Em correção, ele já foi fechado: não se fecha outra vez, nem se entrega antes de a concluir. */
export const relatorioFechado = ({ status }: Pick<RelatorioDaNoite, 'status'>): boolean =>
  status === 'fechado' || status === 'corrigindo'

/** Desde quando a versão em vigor conta a noite; nada, enquanto se escreve. */
export const fechadoDesde = ({
  status,
  fechadoEm,
  alteracoes,
}: Pick<RelatorioDaNoite, 'status' | 'fechadoEm' | 'alteracoes'>): string | null =>
  status === 'fechado' ? (alteracoes?.at(-1)?.concluidaEm ?? fechadoEm ?? null) : null

export interface ConferenciaDoRelatorio {
  /**
   * Any entry here makes `fecharRelatorio` refuse.
   */
  bloqueiam: string[]
  /**
   * These lower the progress but do not prevent closing.
   */
  avisos: string[]
  /** De 0 a 100. */
  progresso: number
}

export interface MaterialDaConferencia {
  f: ConteudoDoRelatorio
  presencas: readonly PresencaNoRelatorio[]
  ocorrencias: readonly Pick<OcorrenciaDoEvento, 'id' | 'tipo' | 'retificaId'>[]
  fotos: readonly Pick<FotoDoRelatorio, 'secao'>[]
}

/**
 * Gives one sentence for the first gap, or `false` when the object is settled. The recipient is
 * tested before the confirmation, since there is nothing to confirm without one.
 */
const faltaNoAchado = ({ descricao, entregueA, confirmado }: ConteudoDoRelatorio['achados'][number]) => {
  const qual = `Achado "${descricao || 'sem descrição'}"`
  if (!entregueA.trim()) return `${qual}: falta quem recebeu pela casa.`
  return !confirmado && `${qual}: entrega não confirmada.`
}

export function conferirRelatorio({ f, presencas, ocorrencias, fotos }: MaterialDaConferencia): ConferenciaDoRelatorio {
  const temFoto = (secao: FotoDoRelatorio['secao']) => fotos.some(foto => foto.secao === secao)
  // A type may come from the occurrence itself or from the report's own classification by id;
  // either is enough. Rectifications are skipped, because they belong to the occurrence they
  // correct.
  const semClasse = ocorrencias.filter(o => !o.retificaId && !o.tipo && !f.ocorrenciasTipo[o.id]).length
  const efetivo = presencas.length > 0 && !!f.efetivoConfirmado
  // `|| []` turns the `false` of a settled object into nothing, so the list holds one sentence per
  // unsettled object.
  const achadosPorResolver = f.achados.flatMap(achado => faltaNoAchado(achado) || [])
  const { gerenciaEncerrouAs, varreduraAs } = f.encerramento
  // Drops just the `false` entries and keeps the order written below, which decides the sentence
  // shown when closing is refused.
  const ditas = (frases: readonly (string | false)[]) => frases.filter(frase => frase !== false)
  // O efetivo e a assinatura contam em dobro: sem eles não se fecha.
  const itens = [
    efetivo,
    efetivo,
    !!f.assinatura,
    !!f.assinatura,
    f.publicoAproximado !== null,
    temFoto('equipe'),
    temFoto('evento'),
    semClasse === 0,
    f.houveFurto !== null,
    f.houveAchados !== null,
    achadosPorResolver.length === 0,
    !!gerenciaEncerrouAs,
    !!varreduraAs,
  ]
  // Progress is the share of the thirteen entries above. With everything done but the headcount,
  // 11 of 13 gives 84.6, rounded to 85; with the headcount and the signature alone, plus no
  // occurrences or found objects pending, 6 of 13 gives 46.
  return {
    bloqueiam: ditas([
      !presencas.length
        ? 'Nenhuma presença registrada — não há efetivo para relatar.'
        : !efetivo && 'Confirme o efetivo (o número por função que a casa vai conferir).',
      !f.assinatura && 'Assine o relatório — é a assinatura de quem responde pelo relato.',
    ]),
    avisos: ditas([
      f.publicoAproximado === null && 'Público aproximado em branco.',
      !temFoto('equipe') && 'Sem a foto da equipe em forma.',
      !temFoto('evento') && 'Sem foto do evento em andamento.',
      semClasse > 0 && `${semClasse} ocorrência(s) sem classificação.`,
      f.houveFurto === null && 'Responda: houve furto no local?',
      f.houveAchados === null && 'Responda: houve objeto encontrado e entregue à casa?',
      ...achadosPorResolver,
      !gerenciaEncerrouAs && 'Hora em que a gerência encerrou o evento.',
      !varreduraAs && 'Hora da varredura final.',
    ]),
    progresso: Math.round((itens.filter(Boolean).length / itens.length) * 100),
  }
}

export type Resultado = { ok: false; motivo: string } | { ok: true; patch: Partial<RelatorioDaNoite> }

const recusado = (motivo: string): Resultado => ({ ok: false, motivo })

export function fecharRelatorio(
  f: ConteudoDoRelatorio,
  { bloqueiam, por, agora = agoraEmISO() }: { bloqueiam: readonly string[]; por: string; agora?: string },
): Resultado {
  // Must come before the next test: `relatorioFechado` is also true in correction and would answer
  // with the less precise message.
  if (f.status === 'corrigindo') return recusado('Este relatório está em correção — conclua a correção pela central.')
  if (relatorioFechado(f)) return recusado('Este relatório já está fechado.')
  if (bloqueiam[0]) return recusado(bloqueiam[0])
  // Sets the first closing. Later versions get their number in `concluirCorrecao`, which leaves
  // `fechadoEm` and `fechadoPor` as they were.
  return { ok: true, patch: { status: 'fechado', versao: f.versao ?? 1, fechadoEm: agora, fechadoPor: por } }
}

export function reabrirParaCorrecao(
  f: ConteudoDoRelatorio,
  {
    motivo,
    por,
    porId = null,
    agora = agoraEmISO(),
  }: { motivo: string; por: string; porId?: string | null; agora?: string },
): Resultado {
  // A report already in correction is refused too, so a second correction cannot be opened over an
  // unfinished one.
  if (f.status !== 'fechado') return recusado('Só se reabre relatório que já foi fechado.')
  if (!justificativaValida(motivo))
    return recusado(
      `Escreva o motivo da correção (pelo menos ${MINIMO_DA_JUSTIFICATIVA} caracteres, explicando o porquê).`,
    )
  // The entry reserves the next number, for instance 2 for a report at version 1, while the report
  // itself keeps 1 until the correction is concluded.
  const correcao: CorrecaoDoRelatorio = {
    versao: (f.versao ?? 1) + 1,
    em: agora,
    por,
    porId,
    motivo: motivo.trim(),
    concluidaEm: null,
  }
  // The new entry goes last, where `concluirCorrecao` looks for it. Clearing `mudouDepois`
  // withdraws the request to open the report, as this is now being done.
  return {
    ok: true,
    patch: { status: 'corrigindo', alteracoes: [...(f.alteracoes ?? []), correcao], mudouDepois: null },
  }
}

/** `anterior`: o conteúdo guardado da versão em vigor; sem ele não há com que comparar. */
export function concluirCorrecao(
  f: ConteudoDoRelatorio,
  anterior: ConteudoDoRelatorio | null,
  fotos: FotosDasVersoes,
  agora = agoraEmISO(),
): Resultado {
  if (f.status !== 'corrigindo') return recusado('Este relatório não está em correção.')
  const alteracoes = f.alteracoes ?? []
  const aberta = alteracoes.at(-1)
  // The last entry must exist and still be open; otherwise a correction already concluded would
  // have its date and differences overwritten.
  if (!aberta || aberta.concluidaEm) return recusado('Não achei a correção aberta deste relatório.')
  const mudancas = anterior ? diferencasEntreVersoes(anterior, f, fotos) : []
  // The version comes from the open entry instead of being counted again, and the earlier entries
  // are carried over unchanged.
  return {
    ok: true,
    patch: {
      status: 'fechado',
      versao: aberta.versao,
      alteracoes: [...alteracoes.slice(0, -1), { ...aberta, concluidaEm: agora, mudancas }],
    },
  }
}

const autor = (nome: string | undefined) => (nome ? ` por ${nome}` : '')

const VIAS = { email: ' por e-mail', link: ' pelo link' }

const linhaDaEntrega = ({ enviadoVia, enviadoEm, enviadoPor }: ConteudoDoRelatorio): string | null =>
  enviadoEm
    ? `Entregue à casa${enviadoVia ? VIAS[enviadoVia] : ''} em ${dataHoraInteira(enviadoEm)}${autor(enviadoPor)}.`
    : null

/**
 * Written and recognised through the same constant, so changing the prefix keeps `ehSublinha` in
 * step with the lines it has to identify.
 */
const SUBLINHA = '  · '
export const ehSublinha = (linha: string): boolean => linha.startsWith(SUBLINHA)

function linhasDaCorrecao({ versao, em, por, motivo, concluidaEm, mudancas = [] }: CorrecaoDoRelatorio): string[] {
  const quando = concluidaEm
    ? `corrigida por ${por} em ${dataHoraInteira(concluidaEm)} (reaberta em ${dataHoraInteira(em)})`
    : `EM CORREÇÃO por ${por} desde ${dataHoraInteira(em)}`
  const medidas = mudancas.map(({ campo, de, para }) => `${SUBLINHA}${campo}: ${de} → ${para}`)
  // Said for concluded corrections alone: one still open has not been compared yet, so silence
  // there does not mean equality.
  if (concluidaEm && !medidas.length) medidas.push(`${SUBLINHA}Nenhuma diferença medida entre as duas versões.`)
  return [`Versão ${versao} — ${quando}. Motivo: ${motivo}`, ...medidas]
}

/** O que houve com o documento, em frases: sai no fim dele. */
export function trilhaDoRelatorio(f: ConteudoDoRelatorio): string[] {
  const entrega = linhaDaEntrega(f)
  // Once there is a correction, the trail consists of the correction lines and the last delivery,
  // and the "Versão 1, fechada" line no longer appears.
  if (f.alteracoes?.length) {
    // The first letter is lowered to follow the colon: "Entregue à casa…" becomes "Última entrega:
    // entregue à casa…".
    const ultima =
      entrega && relatorioFechado(f)
        ? [`Última entrega: ${entrega[0]!.toLowerCase()}${entrega.slice(1)} As versões anteriores ficam guardadas.`]
        : []
    return [...f.alteracoes.flatMap(linhasDaCorrecao), ...ultima]
  }
  // A closed record without a closing time borrows the time of delivery or, failing that, of the
  // link. With none of the three there is no trail.
  const fechadoEm = f.fechadoEm ?? f.enviadoEm ?? f.tokenCriadoEm
  if (!relatorioFechado(f) || !fechadoEm) return []
  const fechamento = `Versão 1, fechada em ${dataHoraInteira(fechadoEm)}${autor(f.fechadoPor ?? f.enviadoPor)}.`
  return entrega ? [fechamento, entrega] : [fechamento]
}
