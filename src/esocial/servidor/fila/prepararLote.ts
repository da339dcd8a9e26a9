import { novoId } from '@nuvem/comum/caminhos'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { agoraEmISO } from '@/data/calendario/fuso'
import { emFatias } from '@/data/trabalho/emFatias'
import { COLECOES_DA_FILA, COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { correcoesQueEspera } from '../../eventos/servidor/dependencias'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { montarEvento } from '../../eventos/servidor/montarEvento'
import { conferirQuePodeSeguir } from '../../eventos/servidor/pedidoSobreEvento'
import { idDoEvento } from '../../montagem/idDoEvento'
import type { EventoEsocial, LoteEsocial, OcorrenciaDoEvento } from '../../tipos'
import type { ConectorDoEsocial } from '../governo/conector'
import { BYTES_POR_LOTE, type EventoDoLote, xmlDoLote } from '../governo/lote'
import { barrar, mensagemDe } from './desfechos'
import type { EventoACaminho } from './planejarLotes'

const MAIOR_SEQUENCIA = 99_999
/** O envelope e a moldura de cada evento. */
const FOLGA_EM_BYTES = 8_000

type Assinado = EventoDoLote & { evento: EventoEsocial; jaGuardado?: boolean }

const barrarCom = (mesa: MesaDoEsocial, evento: EventoEsocial, codigo: string, frases: string[]): void => {
  const ocorrencias = frases.map((descricao): OcorrenciaDoEvento => ({ codigo, descricao, tipo: 1 }))
  barrar(mesa, evento, frases[0] ?? 'O evento não pôde ser montado.', ocorrencias)
}

/** O ambiente e a convivência podem ter mudado desde a aprovação, e haver agora uma exclusão que tem de ir antes. */
export async function osQuePodemSeguir(
  mesa: MesaDoEsocial,
  plano: readonly EventoACaminho[],
): Promise<EventoEsocial[]> {
  const eventos: EventoEsocial[] = []
  for (const evento of await Promise.all(plano.map(({ id }) => mesa.evento(id)))) {
    if (evento?.situacao !== 'na_fila') continue
    try {
      await conferirQuePodeSeguir(mesa, evento)
      const dependeDe = evento.emDuvida ? [] : await correcoesQueEspera(mesa, evento)
      if (dependeDe.length) mesa.mudarEvento(evento.id, { situacao: 'aguardando_dependencia', dependeDe })
      else eventos.push(evento)
    } catch (erro) {
      if (!(erro instanceof RecusaDoEsocial)) throw erro
      const noAmbiente = evento.ambiente === (await mesa.ambiente(evento.empresaId ?? ''))
      barrarCom(mesa, evento, noAmbiente ? 'CONVIVENCIA' : 'AMBIENTE', [erro.message])
    }
  }
  return eventos
}

/** O que pode já estar no governo volta com os mesmos bytes: é pelo Id que ele devolve o recibo, em vez de duplicar. */
async function assinar(mesa: MesaDoEsocial, evento: EventoEsocial, conector: ConectorDoEsocial, idNovo: string) {
  const anterior = evento.emDuvida && evento.idEvento
  const guardado = anterior && (await mesa.ler<{ xml: string }>(COLECOES_DA_FILA.assinados, anterior))
  if (guardado) return [{ evento, idEvento: guardado.id, xml: guardado.xml, jaGuardado: true }]
  const empresa = await mesa.empresa(evento.empresaId!)
  const idEvento = anterior || idNovo
  try {
    const montagem = await montarEvento(evento, empresa, idEvento)
    if (montagem.ok) return [{ evento, idEvento, xml: conector.assinar(montagem.xml) }]
    const faltas = montagem.pendencias.flatMap(({ gravidade, oQueFalta }) => (gravidade === 'impede' ? oQueFalta : []))
    barrarCom(mesa, evento, 'MONTAGEM', faltas)
  } catch (erro) {
    // Um evento com defeito não pode parar a fila dos outros.
    barrarCom(mesa, evento, 'MONTAGEM', [mensagemDe(erro)])
  }
  return []
}

/** Os que sobram ficam na fila; o primeiro sempre vai, e se for grande demais quem o diz é o governo. */
function osQueCabem(assinados: Assinado[]): Assinado[] {
  let bytes = FOLGA_EM_BYTES
  return assinados.filter(({ xml }, posicao) => {
    bytes += Buffer.byteLength(xml)
    return !posicao || bytes < BYTES_POR_LOTE
  })
}

/** Assina e toma os eventos para um lote, tudo guardado antes de qualquer byte sair. Nulo se nenhum pôde ir. */
export async function prepararLote(
  mesa: MesaDoEsocial,
  plano: readonly EventoACaminho[],
  conector: ConectorDoEsocial,
): Promise<{ lote: LoteEsocial; xml: string } | null> {
  const { empresaId, ambiente, grupo } = plano[0]!
  const eventos = await osQuePodemSeguir(mesa, plano)
  if (!eventos.length) return null
  const { cnpj } = await mesa.empresa(empresaId)
  // Um contador para o inquilino inteiro: matriz e filial são o mesmo empregador.
  const { ultima = 0 } = (await mesa.ler<{ ultima: number }>(COLECOES_DA_FILA.sequencias, 'eventos')) ?? {}
  mesa.t.gravar(`${mesa.raiz}/${COLECOES_DA_FILA.sequencias}/eventos`, { ultima: ultima + eventos.length })
  const idNovo = (posicao: number) => idDoEvento(1, cnpj, Date.now(), ((ultima + posicao) % MAIOR_SEQUENCIA) + 1)
  const assinados = osQueCabem(
    (await emFatias(eventos, (evento, i) => assinar(mesa, evento, conector, idNovo(i)))).flat(),
  )
  if (!assinados.length) return null

  const loteId = novoId()
  const ids = assinados.map(({ evento }) => evento.id)
  const lote = { empresaId, ambiente, grupo, eventos: ids, situacao: 'enviando', criadoEm: agoraEmISO() } as const
  mesa.t.criar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.lotes}/${loteId}`, lote)
  for (const { evento, idEvento, xml, jaGuardado } of assinados) {
    if (!jaGuardado)
      mesa.t.gravar(`${mesa.raiz}/${COLECOES_DA_FILA.assinados}/${idEvento}`, { eventoId: evento.id, xml })
    mesa.mudarEvento(evento.id, { situacao: 'enviado', idEvento, loteId, protocolo: null, proximaTentativaEm: null })
  }
  return { lote: { ...lote, id: loteId }, xml: xmlDoLote(grupo, cnpj, conector.transmissor, assinados) }
}
