/*
 * Gathers on the server what the documents page shows: published papers, papers to sign and the
 * required papers of the person's registration. The three reads run side by side and settle
 * independently. Only the published papers are essential: if they fail the whole part fails, while
 * either of the others becomes null with a notice. Each read reshapes stored records into the
 * portal's own smaller types.
 */
import { situacaoAtual, tituloDo } from '@/assinaturas/envelope/situacao'
import { chavesDoAtor, documentosDaPessoa, type MeuDocumento } from '@/assinaturas/minhas/servidor/meusDocumentos'
import type { SituacaoDoPapel } from '@/cadastro/papeis/situacaoDosPapeis'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import type { Dia } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import type { Contracheque } from '@/folha/contracheques/contracheque'
import { lerPapeis } from '../../dados/servidor/meusDados'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { doMaisNovo, type ItemPublicado, itemDoContracheque, itemDoDocumento } from '../../moldura/itemPublicado'

export interface DocumentoParaAssinar {
  /** O id do documento nas assinaturas: o link pede-se por ele, na hora de o abrir. */
  id: string
  titulo: string
  situacao: 'a_assinar' | 'assinado' | 'recusado' | 'encerrado'
  prazo: Dia | null
  enviadoEm: string | null
  respondidoEm: string | null
  /**
   * Filled only after the person has answered, and only if the envelope has a code; until then it
   * is null.
   */
  codigoVerificacao: string | null
}

export interface PapelDoCadastro {
  papel: string
  porque: string
  situacao: SituacaoNoPortal
  validade: Dia | null
}

export interface DocumentosNoPortal {
  publicados: ItemPublicado[]
  haMais: boolean
  /**
   * Null means the read failed, while an empty list means there is nothing to sign. The same holds
   * for papeisDoCadastro.
   */
  paraAssinar: DocumentoParaAssinar[] | null
  papeisDoCadastro: PapelDoCadastro[] | null
}

type SituacaoNoPortal = 'em_dia' | 'vencido' | 'vence' | 'falta' | 'sem_data'
/**
 * Typed over the whole of SituacaoDoPapel, so a new status there fails to compile until it gets a
 * portal name here.
 */
const NO_PORTAL: Readonly<Record<SituacaoDoPapel, SituacaoNoPortal>> = {
  ok: 'em_dia',
  vencido: 'vencido',
  vencendo: 'vence',
  'falta-papel': 'falta',
  'papel-sem-data': 'sem_data',
}

/**
 * The cut is made in parteDosDocumentos, not in lerPublicados, which returns the full list. With
 * 81 papers, 80 are sent and haMais is true; with exactly 80 it is false.
 */
const MAXIMO_DE_PUBLICADOS = 80

export async function lerPublicados({ contexto, ambiente, ficha }: QuemPedeNoPortal): Promise<ItemPublicado[]> {
  // The funcionarioId filter limits both reads to the papers of this ficha; another collection
  // read through here must carry that field too.
  const daPessoa = <T>(colecao: string) =>
    contexto.banco.buscar<T>(`orgs/${ambiente}/${colecao}`, { filtros: [['funcionarioId', '==', ficha.id]] })
  // If either collection fails, the whole read rejects, so a list with only half of the papers is
  // not returned.
  const [contracheques, documentos] = await Promise.all([
    daPessoa<Contracheque>('contracheques'),
    daPessoa<RespostaDoPublicado>('respostas_dos_publicados'),
  ])
  // Both kinds are joined before ordering, because the later cut at 80 takes the front of one
  // combined list.
  return doMaisNovo([...contracheques.map(itemDoContracheque), ...documentos.map(itemDoDocumento)])
}

function naLista({ envelope, eu }: MeuDocumento, agora: string): DocumentoParaAssinar {
  // The person's own answer outranks the state of the envelope. Someone who signed still sees
  // 'assinado' after the envelope has closed; 'a_assinar' needs both no answer and an envelope
  // 'em_curso', and anything else unanswered is 'encerrado'.
  const recusou = eu.resposta === 'recusou'
  return {
    id: envelope.id,
    titulo: tituloDo(envelope),
    situacao: recusou
      ? 'recusado'
      : eu.resposta
        ? 'assinado'
        : situacaoAtual(envelope, agora) === 'em_curso'
          ? 'a_assinar'
          : 'encerrado',
    prazo: lerDataIso(envelope.prazoEm),
    enviadoEm: eu.enviadoEm ?? envelope.criadoEm ?? null,
    respondidoEm: eu.respondeuEm ?? null,
    codigoVerificacao: (eu.resposta && envelope.codigoVerificacao) || null,
  }
}

export async function lerParaAssinar({ contexto, ambiente, agora }: QuemPedeNoPortal): Promise<DocumentoParaAssinar[]> {
  const { banco, ator } = contexto
  // The same agora is used here and in naLista, so both judge the envelopes at one instant.
  const { pendentes, respondidos } = await documentosDaPessoa(banco, ambiente, chavesDoAtor(ator), agora)
  return [...pendentes, ...respondidos].map(documento => naLista(documento, agora))
}

export async function lerPapeisDoCadastro(quem: QuemPedeNoPortal): Promise<(PapelDoCadastro & { tipo: string })[]> {
  const papeis = await lerPapeis(quem)
  // Papers that are not mandatory are left out. The tipo goes along for direct callers;
  // parteDosDocumentos drops it before answering.
  return papeis
    .filter(({ exigencia }) => exigencia.obrigatorio)
    .map(({ exigencia, situacao, validade }) => ({
      tipo: exigencia.tipo,
      papel: exigencia.rotulo,
      porque: exigencia.porque,
      situacao: NO_PORTAL[situacao],
      validade,
    }))
}

export const parteDosDocumentos: ParteDoPortal<DocumentosNoPortal> = async quem => {
  // allSettled rather than all, so that a failure in one read does not throw away the results of
  // the others.
  const [publicados, assinar, papeis] = await Promise.allSettled([
    lerPublicados(quem),
    lerParaAssinar(quem),
    lerPapeisDoCadastro(quem),
  ])
  // Sem os publicados não há resposta: a página os lê ela mesma.
  if (publicados.status === 'rejected') throw publicados.reason
  // A read that worked yields false here and is filtered out. With no notices left, the length 0
  // spreads to nothing and the answer has no avisos field.
  const avisos = [
    assinar.status === 'rejected' && 'Os documentos para assinar não abriram agora.',
    papeis.status === 'rejected' && 'Os papéis do seu cadastro não abriram agora.',
  ].filter(aviso => aviso !== false)
  return {
    ok: true,
    dados: {
      publicados: publicados.value.slice(0, MAXIMO_DE_PUBLICADOS),
      haMais: publicados.value.length > MAXIMO_DE_PUBLICADOS,
      paraAssinar: assinar.status === 'fulfilled' ? assinar.value : null,
      papeisDoCadastro:
        papeis.status === 'fulfilled' ? papeis.value.map(({ tipo: _, ...papel }): PapelDoCadastro => papel) : null,
    },
    ...(avisos.length && { avisos }),
  }
}
