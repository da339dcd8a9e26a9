/*
 * Runs one time-limited pass of the queue for a tenant. It first settles the batches left open,
 * putting the events of interrupted ones back in the queue and consulting those whose time has
 * come, then plans and sends in rounds until a plan comes back empty. Each round starts by
 * releasing events whose dependencies were accepted and reads the stored state again, so it sees
 * what the previous round changed.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { LOTES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { dependenciasAceitas } from '../../eventos/servidor/dependencias'
import type { EventoEsocial, LoteEsocial, SituacaoDoEventoEsocial } from '../../tipos'
import { consultarLote } from './consultarLote'
import { encerrarLote } from './desfechos'
import { enviarLote } from './enviarLote'
import { type EventoACaminho, eventoACaminho, planejarLotes } from './planejarLotes'
import { abrirVolta, type Volta } from './volta'

/** Com folga para um último lote dentro do prazo de um gatilho; o que sobrar fica para a chamada seguinte. */
const DURACAO_DA_VOLTA_MS = 2 * 60_000
const PAGINA = 200
const INTERROMPIDO = { codigo: '', descricao: 'O servidor parou no meio do envio.' }

const paginasDe = ({ meios, raiz }: Volta, ...situacoes: SituacaoDoEventoEsocial[]) =>
  meios.banco.paginas<EventoEsocial>(
    `${raiz}/${COLECOES_DO_ESOCIAL.eventos}`,
    { filtros: [['situacao', 'in', situacoes]] },
    PAGINA,
  )

/** Só há uma volta de cada vez: o lote que ela encontra saindo é de uma que morreu. */
const retomarInterrompido = (volta: Volta, { id }: LoteEsocial) =>
  volta.naMesa(mesa =>
    encerrarLote(mesa, id, 'falhou', INTERROMPIDO, evento =>
      mesa.mudarEvento(evento.id, { situacao: 'na_fila', emDuvida: true }),
    ),
  )

async function liberarQuemEsperava(volta: Volta): Promise<void> {
  for await (const pagina of paginasDe(volta, 'aguardando_dependencia'))
    await volta.naMesa(async mesa => {
      for (const { id, dependeDe = [] } of pagina) {
        const atual = (await dependenciasAceitas(mesa, dependeDe)) ? await mesa.evento(id) : null
        // The page was read before this mesa opened, so the event is read again: it must still be
        // waiting, and the dependencies it has now, not those on the page, must be accepted.
        if (atual?.situacao === 'aguardando_dependencia' && (await dependenciasAceitas(mesa, atual.dependeDe ?? [])))
          mesa.mudarEvento(id, { situacao: 'na_fila' })
      }
    })
}

export async function lotesDaVez(volta: Volta): Promise<EventoACaminho[][]> {
  await liberarQuemEsperava(volta)
  const agora = agoraEmISO()
  const aCaminho: EventoACaminho[] = []
  for await (const pagina of paginasDe(volta, 'na_fila', 'enviado'))
    aCaminho.push(...pagina.map(evento => eventoACaminho(evento, agora)))
  // Planning waits for the last page because one event can hold back others found on any page,
  // such as later ones of the same person.
  return planejarLotes(aCaminho)
}

/** Consulta o que está no governo e manda tudo o que pode ir, um lote de cada vez na memória. */
export async function rodarAFila(meios: Meios, orgId: string): Promise<void> {
  const volta = abrirVolta(meios, orgId)
  // The deadline is tested between batches, not inside one, so a batch begun just before the two
  // minutes are up still runs to its end.
  const fim = performance.now() + DURACAO_DA_VOLTA_MS
  const deixarParaDepois = () => volta.naMesa(async mesa => mesa.chamarAFila())
  const abertos = await meios.banco.buscar<LoteEsocial>(`${volta.raiz}/${COLECOES_DO_ESOCIAL.lotes}`, {
    filtros: [['situacao', 'in', [...LOTES_EM_ABERTO]]],
  })
  for (const lote of abertos) {
    if (performance.now() > fim) return deixarParaDepois()
    if (lote.situacao !== 'enviado') await retomarInterrompido(volta, lote)
    else if ((lote.proximaConsultaEm ?? '') <= agoraEmISO()) await consultarLote(volta, lote)
  }
  // A round sends at most one event per person, so whatever an earlier event was holding back can
  // surface only in a later plan.
  for (let planos = await lotesDaVez(volta); planos.length; planos = await lotesDaVez(volta))
    for (const plano of planos) {
      if (performance.now() > fim) return deixarParaDepois()
      await enviarLote(volta, plano)
    }
}
