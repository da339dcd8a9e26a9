/*
 * Reads, writes and freezes a night's report, inside a transaction that the caller opens. The
 * working report is gathered with its event, presences, occurrences and photos into one object,
 * which the writing and freezing functions then take as their input. Freezing copies the content
 * and presences into a numbered version but keeps occurrences and photos as ids only. The house's
 * page is built from the version in force, so edits to the working report stay out of it until
 * another version is frozen.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { comPadroes } from '@/shell/identidade/identidade'
import { lerEmissora } from '../../noite/servidor/lerEmissora'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import { chegouDepoisDe } from '../../quandoChegou'
import { frasesDoRelatorio, tratamentosDoRelatorio } from '../../textos/textosDoRelatorio'
import type {
  ConteudoDoRelatorio,
  FotoDoRelatorio,
  OcorrenciaDoEvento,
  RelatorioDaNoite,
  VersaoCongeladaDoRelatorio,
} from '../../tiposDaNoite'
import { presencasNoRelatorio } from '../presencasNoRelatorio'
import { normalizarRelatorio } from '../relatorio'

/** Com que `links` abre a página da casa; o alvo é o evento. */
export const FINALIDADE_DO_LINK = 'relatorio-da-noite'
export const DIAS_DO_LINK = 365

/**
 * Fetches the night's documents by eventoId alone; hidden photos and later occurrences come too,
 * and each caller filters them.
 */
const daNoite = <T>(t: Transacao, ambiente: string, colecao: string, eventoId: string) =>
  t.buscar<T & { id: string }>(`orgs/${ambiente}/${colecao}`, { filtros: [['eventoId', '==', eventoId]] })

export const caminhoDoRelatorio = (ambiente: string, eventoId: string) =>
  `orgs/${ambiente}/eventos_fechamentos/${eventoId}` as const

/**
 * The number is part of the document id, as in n1_v2 for version 2 of n1, so a version is found by
 * path, without a query.
 */
const caminhoDaVersao = (ambiente: string, eventoId: string, versao: number) =>
  `orgs/${ambiente}/eventos_fechamento_versoes/${eventoId}_v${versao}` as const

export const lerVersao = (t: Transacao, ambiente: string, eventoId: string, versao: number) =>
  t.ler<VersaoCongeladaDoRelatorio>(caminhoDaVersao(ambiente, eventoId, versao))

/** O relatório como está guardado, com tudo o que o confere. */
export async function relatorioNaMesa(t: Transacao, ator: Ator, eventoId: string) {
  const { orgId } = ator
  const evento = await lerNoiteDaPessoa(t, ator, eventoId)
  const guardado = await t.ler<RelatorioDaNoite>(caminhoDoRelatorio(orgId, eventoId))
  // Hidden photos are dropped below, so the next version frozen from this object leaves out their
  // ids; versions that already list them are not affected.
  const fotos = await daNoite<FotoDoRelatorio>(t, orgId, 'eventos_fechamento_fotos', eventoId)
  // f is filled in even when nothing is stored, so `existe` is what tells gravarRelatorio whether
  // to update or create.
  return {
    evento,
    existe: !!guardado,
    f: normalizarRelatorio(guardado, eventoId),
    presencas: presencasNoRelatorio(evento, await lerPresencas(t, orgId, eventoId)),
    ocorrencias: await daNoite<OcorrenciaDoEvento>(t, orgId, 'eventos_ocorrencias', eventoId),
    fotos: fotos.filter(({ escondida }) => !escondida),
  }
}

export type MesaDoRelatorio = Awaited<ReturnType<typeof relatorioNaMesa>>

/** Grava a mudança, criando o relatório de quem fecha sem ter mexido em nada. */
export function gravarRelatorio(
  t: Transacao,
  { orgId }: Ator,
  { evento, existe, f }: MesaDoRelatorio,
  patch: Partial<RelatorioDaNoite>,
): void {
  const caminho = caminhoDoRelatorio(orgId, evento.id)
  // The id belongs to the path and is kept out of the stored fields.
  const { id: _, ...guardado } = f as RelatorioDaNoite
  // An existing report receives only the patch. A new one is written whole, with the event's own
  // client, place and date, and the patch goes last so that its values win over the normalized
  // ones.
  if (existe) t.atualizar(caminho, patch)
  else
    t.gravar(caminho, {
      ...guardado,
      clienteId: evento.clienteId,
      localId: evento.localId,
      data: evento.data,
      ...patch,
    })
}

interface Carimbos {
  criadoEm?: unknown
  atualizadoEm?: unknown
}

/** Guarda a versão como a casa a recebe. A que já existe fica como está. */
export async function congelarVersao(
  t: Transacao,
  ator: Ator,
  { evento, presencas, ocorrencias, fotos }: MesaDoRelatorio,
  fechamento: ConteudoDoRelatorio,
  motivoDaCorrecao: string | null = null,
): Promise<void> {
  const versao = fechamento.versao ?? 1
  // Repeating the call for the same number changes nothing, and whatever was passed the second
  // time is discarded. A correction must therefore arrive with a new `versao`, or its content is
  // not kept.
  if (await lerVersao(t, ator.orgId, evento.id, versao)) return
  // Leaves out of the frozen content the id, place, date, write stamps and the mudouDepois flag,
  // which speaks of the live report and not of this version.
  const {
    id: _,
    localId,
    data,
    criadoEm,
    atualizadoEm,
    mudouDepois,
    ...conteudo
  } = fechamento as RelatorioDaNoite & Carimbos
  // Presences are stored as they stand now, so later check-ins cannot alter them. Photos and
  // occurrences are stored by id, so their documents must go on existing for the version to be
  // drawn.
  const congelada: Omit<VersaoCongeladaDoRelatorio, 'id'> = {
    eventoId: evento.id,
    localId: evento.localId,
    clienteId: evento.clienteId,
    versao,
    congeladaEm: agoraEmISO(),
    congeladaPor: ator.nome,
    congeladaPorId: ator.uid,
    motivoDaCorrecao,
    fechamento: conteudo,
    fotoIds: fotos.map(({ id }) => id),
    ocorrenciaIds: ocorrencias.map(({ id }) => id),
    presencas,
  }
  t.criar(caminhoDaVersao(ator.orgId, evento.id, versao), congelada)
}

/** O que a página da casa desenha: a versão em vigor, com as fotos e ocorrências dela. Nulo enquanto não há uma. */
export async function relatorioParaACasa(t: Transacao, ambiente: string, eventoId: string) {
  const raiz = `orgs/${ambiente}`
  const evento = await t.ler(`${raiz}/eventos/${eventoId}`)
  const relatorio = await t.ler<RelatorioDaNoite>(caminhoDoRelatorio(ambiente, eventoId))
  // A report without a number counts as version 1. If that version was never frozen the read finds
  // nothing and the function returns null, which the public function answers as an invalid link.
  const versao = relatorio && (await lerVersao(t, ambiente, eventoId, relatorio.versao ?? 1))
  if (!evento || !versao) return null
  const casa = await t.ler(`${raiz}/eventos_locais/${evento.localId}`)
  const cfg = await t.ler(`${raiz}/config/eventos`)
  const { corPrimaria, logoDataUrl, slogan } = comPadroes(await t.ler(`${raiz}/config/layout`))
  const { fechamento, fotoIds, ocorrenciaIds, presencas, congeladaEm } = versao
  // The issuer frozen with the report wins; the current one is used only when the version has
  // none.
  const emissora = fechamento.emissora ?? (await lerEmissora(t, ambiente))
  // Presences that arrived after the freezing are not mixed into the frozen list; they go out
  // separately, as chegaramDepois.
  const depois = (await lerPresencas(t, ambiente, eventoId)).filter(p => chegouDepoisDe(p, congeladaEm))
  const { enviadoVia, enviadoEm, enviadoPor } = relatorio
  const ocorrencias = await daNoite<OcorrenciaDoEvento>(t, ambiente, 'eventos_ocorrencias', eventoId)
  const fotos = await daNoite<FotoDoRelatorio>(t, ambiente, 'eventos_fechamento_fotos', eventoId)
  // Occurrences and photos are chosen by the version's ids alone: a photo hidden during a
  // correction still appears, and an occurrence added since does not. Past corrections leave with
  // porId null, so the page does not receive that identifier.
  return {
    evento: {
      nome: evento.nome,
      localNome: evento.localNome,
      localEndereco: casa?.endereco || null,
      data: evento.data,
      horaInicio: evento.horaInicio,
    },
    presencas,
    chegaramDepois: presencasNoRelatorio(evento, depois),
    // A entrega vem depois de a versão ser guardada.
    fechamento: {
      ...fechamento,
      alteracoes: fechamento.alteracoes?.map(correcao => ({ ...correcao, porId: null })),
      ...(enviadoEm && { enviadoVia, enviadoEm, enviadoPor }),
    },
    ocorrencias: ocorrencias.filter(({ id }) => ocorrenciaIds.includes(id)),
    fotos: fotos.filter(({ id }) => fotoIds.includes(id)),
    marca: {
      empresa: emissora.nome,
      cor: corPrimaria,
      logo: logoDataUrl,
      slogan,
      cnpj: emissora.cnpj,
      endereco: emissora.endereco,
    },
    textos: { frases: frasesDoRelatorio(cfg), tratamentos: tratamentosDoRelatorio(cfg) },
  }
}

export type RelatorioParaACasa = NonNullable<Awaited<ReturnType<typeof relatorioParaACasa>>>
