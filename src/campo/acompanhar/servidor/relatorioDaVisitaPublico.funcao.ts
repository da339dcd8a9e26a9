/*
 * Serves the public page of a visit report behind the gate in atenderNoPortao. The link's
 * destination, not the request, says which organisation and send to load; the send gives the run
 * and post, and those give the visit. The report is put together only after the gate has matched a
 * session to an e-mail that may still open it. What goes out is narrowed to one post: the run is
 * rebuilt field by field and the files are filtered by path.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { funcaoPublica, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { comPadroes } from '@/shell/identidade/identidade'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import type { ExecucaoVisita } from '../../visitar/tipos'
import { fotosDaVisita } from '../../visitar/visitaPainel'
import { kmAteOPosto } from '../relatorio/kmAteOPosto'
import type { ChecklistDoRelatorio } from '../relatorio/papelDaVisita'
import {
  caminhoDoEnvio,
  caminhoDosLeitores,
  ENVIO_DA_VISITA,
  FINALIDADE_DA_VISITA,
  lerVisitaDaRota,
  type VisitaDaRota,
} from './envioDaVisita'
import { lerAntesEChecklist } from './lerAntesEChecklist'
import { atenderNoPortao, enderecosDaPasta, enderecosDoChecklist, PedidoAoPortao } from './portaoDoRelatorio'

const QUEM_ABRIU_ATE = 50

/**
 * Keeps one entry per e-mail, newest first: the reader's old entry is dropped and a fresh one goes
 * in front. Once 50 are held, a new reader pushes out the one who opened longest ago. Reading and
 * merging in one transaction keeps two simultaneous openings from erasing each other.
 */
const anotarAbertura = (banco: Banco, caminho: ReturnType<typeof caminhoDosLeitores>, email: string): Promise<void> =>
  banco.repetivel().transacao(async t => {
    const { abriram = [] } = (await t.ler(caminho)) ?? {}
    const outros = abriram.filter(dela => dela.email !== email)
    t.mesclar(caminho, { abriram: [{ email, em: agoraEmISO() }, ...outros].slice(0, QUEM_ABRIU_ATE) })
  })

/** A rota cita outros clientes, com as assinaturas deles, e o carro: daqui só sai a visita deste posto. */
const soDestePosto = ({ execucao, postoId, visita }: VisitaDaRota): ExecucaoVisita => ({
  id: execucao.id,
  rotaId: '',
  rotaNome: null,
  supervisorId: '',
  supervisorNome: execucao.supervisorNome,
  data: execucao.data,
  iniciadaEm: '',
  finalizadaEm: null,
  visitas: [visita],
  permanenciaMinMin: execucao.permanenciaMinMin,
  trilha: [],
  status: execucao.status,
  clientesIds: [],
  postosIds: [postoId],
})

async function enderecosDaVisita(
  meios: Meios,
  raiz: string,
  { execucao, postoId, visita }: VisitaDaRota,
  checklist: ChecklistDoRelatorio | null,
): Promise<{ fotos: Record<string, string>; videos: Record<string, string> }> {
  // Without a checklist its folders are not listed at all, and the empty result is absorbed when
  // the two sets are joined below.
  const [daRota, doChecklist] = await Promise.all([
    enderecosDaPasta(meios, [`${raiz}/visitas/${execucao.id}`]),
    checklist &&
      enderecosDoChecklist(meios, raiz, checklist.execucao.id, [
        ...checklist.execucao.itens,
        ...checklist.tratativas.flatMap(({ resolucao }) => resolucao ?? []),
      ]),
  ])
  // Na pasta da rota estão também as fotos dos outros postos.
  const daqui = new Set([...fotosDaVisita(execucao, postoId), visita.assinaturaResponsavel?.dataUrl ?? ''])
  const enderecos = [
    ...Object.entries(daRota).filter(([caminho]) => daqui.has(caminho)),
    ...Object.entries(doChecklist ?? {}),
  ]
  // The folder decides, not the file type: under orgs/a, a path starting with
  // orgs/a/checklists_videos/ goes to videos, and the rest, route files included, to photos.
  const ehVideo = ([caminho]: [string, string]) => caminho.startsWith(`${raiz}/checklists_videos/`)
  return {
    fotos: Object.fromEntries(enderecos.filter(um => !ehVideo(um))),
    videos: Object.fromEntries(enderecos.filter(ehVideo)),
  }
}

export default funcaoPublica({
  entrada: PedidoAoPortao,
  executar: (pedido, contexto) =>
    atenderNoPortao(contexto, FINALIDADE_DA_VISITA, pedido, async ({ ambiente, alvo }) => {
      const { banco } = contexto
      const raiz = `orgs/${ambiente}`
      const [envio, leitores] = await Promise.all([
        banco.ler(caminhoDoEnvio(raiz, alvo)),
        banco.ler(caminhoDosLeitores(raiz, alvo)),
      ])
      const daRota = envio && (await lerVisitaDaRota(contexto, raiz, envio.execId, envio.postoId))
      // Covers both a send that is gone and a visit that can no longer be read; the gate turns
      // null into its invalid link error, whichever action was asked for.
      if (!daRota) return null
      const { postoId, clienteId } = envio
      return {
        quem: { clienteId, envio: ENVIO_DA_VISITA, emails: leitores?.autorizados ?? [] },
        montar: async email => {
          // Awaited before the reads, so a report is not delivered unless its opening was
          // recorded; if the write fails, the request fails too.
          await anotarAbertura(banco, caminhoDosLeitores(raiz, alvo), email)
          const [posto, cliente, identidade, antesEChecklist] = await Promise.all([
            banco.ler(`${raiz}/postos/${postoId}`),
            clienteId ? banco.ler(`${raiz}/clientes/${clienteId}`) : null,
            banco.ler(`${raiz}/config/layout`),
            lerAntesEChecklist(contexto, raiz, daRota, clienteId),
          ])
          return {
            exec: soDestePosto(daRota),
            postoId,
            postoNome: posto?.nome || 'Posto',
            cliente: { nome: cliente?.nome ?? '' },
            permanenciaMinimaMin: daRota.execucao.permanenciaMinMin,
            marca: marcaDaIdentidade(comPadroes(identidade)),
            ...(await enderecosDaVisita(contexto, raiz, daRota, antesEChecklist.checklist)),
            ...antesEChecklist,
            kmAteOLocal: kmAteOPosto(daRota.execucao, postoId),
          }
        },
      }
    }),
})
