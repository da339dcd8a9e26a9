import { horaDoServidor } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa, dispensarPendencia } from '@/data/offline/pendencias'
import { primeiroNome } from '@/data/texto/basico'
import { numero, texto } from '@/frota/regras/valores'
import type { Escolta, EventoDeEscolta, TipoDeEventoDeEscolta } from '../escolta/tipos'
import { MAX_FOTOS_DA_OCORRENCIA, ROTULOS_DOS_EVENTOS, rotuloDaParada } from '../escolta/vocabulario'

export interface CamposDoEvento
  extends Partial<Pick<EventoDeEscolta, 'lat' | 'lng' | 'precisaoM' | 'pontoId' | 'motivo' | 'texto' | 'fotos'>> {
  escoltaId: string
  tipo: TipoDeEventoDeEscolta
}

export interface AutorDoEvento {
  uid: string
  nome?: string
}

export function montarEventoDeEscolta(
  campos: CamposDoEvento,
  { uid, nome }: AutorDoEvento,
  em = agoraEmISO(),
): Omit<EventoDeEscolta, 'id'> {
  const { escoltaId, tipo } = campos
  if (!Object.hasOwn(ROTULOS_DOS_EVENTOS, tipo)) throw new Error(`tipo de evento desconhecido: ${tipo}`)
  const precisaoM = numero(campos.precisaoM)
  return {
    escoltaId,
    tipo,
    uid,
    nome: texto(nome, 200),
    em,
    lat: numero(campos.lat),
    lng: numero(campos.lng),
    precisaoM: precisaoM === null ? null : Math.round(precisaoM),
    pontoId: texto(campos.pontoId, 40),
    motivo: texto(campos.motivo, 40),
    texto: texto(campos.texto, 1000),
    fotos: (campos.fotos ?? []).slice(0, MAX_FOTOS_DA_OCORRENCIA),
    criadoEm: horaDoServidor(),
  }
}

const NA_LINHA = 80

/** O evento numa linha; vazio quando o tipo não é conhecido. */
export function rotuloDoEvento(
  { tipo, pontoId, motivo, texto: escrito, nome }: Omit<EventoDeEscolta, 'id' | 'criadoEm'>,
  { pontos }: Pick<Escolta, 'pontos'>,
): string {
  const rotulo = Object.hasOwn(ROTULOS_DOS_EVENTOS, tipo) ? ROTULOS_DOS_EVENTOS[tipo] : ''
  const quem = nome.trim() && ` — ${primeiroNome(nome)}`
  switch (tipo) {
    case 'ponto':
      return `${rotulo}: ${pontos.find(({ id }) => id === pontoId)?.nome || 'cumprido'}${quem}`
    case 'parada':
      return `${rotulo}: ${rotuloDaParada(motivo) || 'motivo informado'}${quem}`
    case 'ocorrencia':
      return `${rotulo}${escrito && `: ${escrito.slice(0, NA_LINHA)}`}${quem}`
    case 'estou_bem':
      return `${rotulo}${quem}`
    case 'panico':
    case 'coacao':
      return ''
    default:
      return rotulo
  }
}

export interface DesfechoDoEvento {
  id: string
  /** Chegou ao servidor; sem isto nem a recusa, ficou no aparelho e sobe sozinho. */
  sincronizado: boolean
  rejeitado: boolean
}

interface ComoGravar {
  /** Por onde a pessoa o reconhece na lista do que espera sinal; sem ele, não aparece nela. */
  rotulo?: string
  /** Quando o servidor enfim responde: com o erro, se recusou. */
  aoTerminar?: (erro?: unknown) => void
}

export async function gravarEventoDeEscolta(
  campos: CamposDoEvento,
  { equipeUids }: Pick<Escolta, 'equipeUids'>,
  autor: AutorDoEvento,
  { rotulo, aoTerminar }: ComoGravar = {},
): Promise<DesfechoDoEvento> {
  const id = novoId()
  // O servidor repete nele a guarnição; escrita já aqui, quem o gravou o vê também sem sinal.
  const data = { ...montarEventoDeEscolta(campos, autor), equipeUids }
  const gravacao = gravarEmLote([{ name: 'escoltas_eventos', id, data, criar: true, semLog: true }])
  gravacao.then(
    () => aoTerminar?.(),
    (erro: unknown) => {
      // Com rótulo, o aviso do pé da página já é o deste evento.
      if (!rotulo) assumirRecusa(erro)
      aoTerminar?.(erro)
    },
  )
  const { sincronizado, rejeitado, pendenciaId } = await gravarComPendencia(gravacao, undefined, rotulo)
  // Quem registrou ainda está na tela, e ouve dela a recusa.
  if (rejeitado && pendenciaId) dispensarPendencia(pendenciaId)
  return { id, sincronizado, rejeitado }
}
