/*
 * Gathers what a client follows at its posts over a period: the supervisors' visits and the
 * checklists meant for it. The handler resolves the client and its posts once and hands the same
 * map to both searches, which run side by side and do not depend on each other. Each search reads
 * its records, keeps those that belong to these posts, and only then asks for the photo addresses.
 */
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { VisitaSemTrilha } from '@/campo/acompanhar/periodo/visitaSemTrilha'
import { enderecosDaPasta, enderecosDoChecklist } from '@/campo/acompanhar/servidor/portaoDoRelatorio'
import {
  type ExecucaoChecklist,
  type ExecucaoLida,
  lerExecucao,
  notaDaExecucao,
} from '@/campo/checklists/checklistMotor'
import { fotosDoItem, obrigacoesPorFazer, saidaPercebida, tempoSabido } from '@/campo/visitar/visitaEstado'
import { fotoEhDaVisita } from '@/campo/visitar/visitaPainel'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { umId } from '@/data/servidor/umId'
import type { Posto } from '@/escalas/tipos'
import type { OperacaoDoCliente, RotinaNoPortal, VisitaNoPortal } from '../tipos'
import { abre, clienteDoPedido, conferirPeriodo, eraDoCliente, postosDoCliente, umDia } from './escopo'

const MAXIMO_DE_DIAS = 92

type Periodo = { inicio: string; fim: string }

/**
 * Works from whole routes down to single visits: a route is found when it touches one of the
 * posts, and its visits are then filtered one by one. The result is newest arrival first.
 */
async function visitasAosPostos(
  contexto: Contexto,
  clienteId: string,
  postos: ReadonlyMap<string, Posto>,
  { inicio, fim }: Periodo,
): Promise<VisitaNoPortal[]> {
  const { banco, ator } = contexto
  const raiz = `orgs/${ator.orgId}`
  if (!postos.size) return []
  // Pelos postos: os clientes que a rota diz são os que o telefone do supervisor conhecia.
  const rotas = await banco.buscar<VisitaSemTrilha>(`${raiz}/visitas_sem_trilha`, {
    filtros: [
      ['data', '>=', inicio],
      ['data', '<=', fim],
      ['postosIds', 'array-contains-any', [...postos.keys()]],
    ],
  })
  const feitas = rotas.flatMap(rota =>
    rota.visitas.flatMap(visita => {
      // The search matches the route, not the visit, so visits to posts outside the map arrive too
      // and are dropped here. So are those without an arrival time, and those on days when the
      // post was not this client's.
      const posto = postos.get(visita.postoId)
      // A mesma rota passa por postos de vários clientes, e um deles pode ter vindo de outro desde então.
      return posto && visita.chegadaEm && eraDoCliente(posto, clienteId, rota.data)
        ? { rota, visita, posto, chegada: visita.chegadaEm }
        : []
    }),
  )
  // Several visits can share a route, and the photos are kept per route, so the set asks for each
  // folder once. Only routes with a visit that survived the filter are included.
  const comFotos = new Set(feitas.map(({ rota }) => `${raiz}/visitas/${rota.id}`))
  const enderecos = await enderecosDaPasta(contexto, [...comFotos])
  return feitas
    .map(({ rota, visita, posto, chegada }) => {
      const obrigacoes = visita.obrigacoes ?? []
      // Photos of an obligation carry its name, and those of an observation carry its text, which
      // becomes the caption the client reads.
      const fotos = [
        ...obrigacoes.map(obrigacao => ({ nome: obrigacao.nome, caminhos: fotosDoItem(obrigacao) })),
        ...(visita.observacoes ?? []).map(dela => ({ nome: dela.texto, caminhos: fotosDoItem(dela) })),
      ]
      // The route id alone would repeat when a route has two posts, hence the post id in it. A
      // departure that saidaPercebida flags is sent as null instead of a time. obrigOk is the
      // total less what is still to do: 5 obligations with 2 pending give 3.
      return {
        id: `${rota.id}-${visita.postoId}`,
        postoNome: posto.nome,
        data: rota.data,
        supervisor: rota.supervisorNome,
        chegada,
        saida: saidaPercebida(visita) ? null : visita.saidaEm,
        permMin: tempoSabido(visita)?.minutos ?? null,
        obrigOk: obrigacoes.length - obrigacoesPorFazer(visita).length,
        obrigTotal: obrigacoes.length,
        fotos: fotos.flatMap(({ nome, caminhos }) =>
          caminhos.flatMap(caminho => {
            // A photo goes out only if its path belongs to this route and an address was obtained
            // for it. Otherwise it is left out without failing the visit.
            const url = fotoEhDaVisita(caminho, rota.id) && enderecos[caminho]
            return url ? { url, nome } : []
          }),
        ),
      }
    })
    .sort((a, b) => (a.chegada < b.chegada ? 1 : -1))
}

/**
 * The client sees the counts of all answers but the details of the non-conforming items only.
 * totalRespostas adds conforming and non-conforming, so 8 and 2 give 10, and any other result
 * stays out of the total.
 */
async function rotinaDoChecklist(contexto: Contexto, lida: ExecucaoLida): Promise<RotinaNoPortal> {
  const { conformes, naoConformes } = notaDaExecucao(lida)
  const comProblema = lida.itens.filter(({ resultado }) => resultado === 'nao-conforme')
  // Addresses are requested just for the items with a problem, and not at all when none of them
  // has a photo. Each pending item then shows the first of its photos that has an address, or
  // null.
  const enderecos: Record<string, string | undefined> = comProblema.some(({ fotos }) => fotos.length)
    ? await enderecosDoChecklist(contexto, `orgs/${contexto.ator.orgId}`, lida.id, comProblema)
    : {}
  return {
    id: lida.id,
    checklistNome: lida.checklistNome,
    data: lida.data,
    em: lida.em,
    funcionarioNome: lida.funcionarioNome,
    conformes,
    totalRespostas: conformes + naoConformes,
    pendencias: comProblema.map(({ itemId, nome, obs, fotos }) => ({
      itemId,
      nome,
      obs,
      fotoUrl: fotos.map(foto => enderecos[foto]).find(url => url) ?? null,
    })),
  }
}

/** Só os que a empresa combinou mandar ao cliente: os outros conferem a própria equipe. */
async function rotinasCombinadas(
  contexto: Contexto,
  clienteId: string,
  postos: ReadonlyMap<string, Posto>,
  { inicio, fim }: Periodo,
): Promise<RotinaNoPortal[]> {
  const { banco, ator } = contexto
  const raiz = `orgs/${ator.orgId}`
  const feitas = await banco.buscar<ExecucaoChecklist>(`${raiz}/checklists_execucoes`, {
    filtros: [
      ['clienteId', '==', clienteId],
      ['data', '>=', inicio],
      ['data', '<=', fim],
    ],
  })
  // Checklists filled in during a visit carry a visitaExecId and are left out here, as are those
  // with no post or at a post outside the map.
  const dosPostos = feitas.filter(({ postoId, visitaExecId }) => !visitaExecId && !!postoId && postos.has(postoId))
  // Either sign is enough: the report was already sent, or the checklist is marked for the client.
  const combinadas = dosPostos
    .filter(({ aoCliente, relatorio }) => relatorio?.enviadoEm || aoCliente)
    .sort((a, b) => (a.em < b.em ? 1 : -1))
  // The routines are built in parallel, and Promise.all returns them in the order just sorted.
  return Promise.all(combinadas.map(feita => rotinaDoChecklist(contexto, lerExecucao(feita, feita.id))))
}

/** As visitas dos supervisores e os checklists que um cliente acompanha nos postos dele. */
export default funcao({
  entrada: z.object({
    inicio: umDia,
    fim: umDia,
    postos: z.array(umId).max(500).optional(),
    clienteId: umId.optional(),
  }),
  quem: abre('portal-rondas'),
  async executar({ inicio, fim, postos: escolhidos, clienteId }, contexto): Promise<OperacaoDoCliente> {
    conferirPeriodo(inicio, fim, MAXIMO_DE_DIAS)
    const dono = await clienteDoPedido(contexto, clienteId)
    const postos = mapaPorId(await postosDoCliente(contexto, dono, { de: inicio, ate: fim }, escolhidos))
    const periodo = { inicio, fim }
    const [visitas, rotinas] = await Promise.all([
      visitasAosPostos(contexto, dono, postos, periodo),
      rotinasCombinadas(contexto, dono, postos, periodo),
    ])
    return { visitas, rotinas }
  },
})
