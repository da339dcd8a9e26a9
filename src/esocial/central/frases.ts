import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import type { EventoEsocial, OcorrenciaDoEvento, ReferenciaDoEvento } from '../tipos'
import { rotuloDoEvento, situacoesDoEvento } from '../vocabulario'
import { numaLinhaSo, traduzirOcorrencia } from './ocorrencias'

const AVISO = 2

export const ocorrenciaDaRecusa = ({ ocorrencias }: EventoEsocial): OcorrenciaDoEvento | undefined =>
  ocorrencias?.find(ocorrencia => ocorrencia && ocorrencia.tipo !== AVISO) ?? ocorrencias?.[0]

export const avisosDoGoverno = ({ situacao, ocorrencias }: EventoEsocial): OcorrenciaDoEvento[] =>
  situacao === 'aceito' ? (ocorrencias ?? []).filter(Boolean) : []

export const textoDaSituacao = ({ situacao }: Pick<EventoEsocial, 'situacao'>): string =>
  situacoesDoEvento[situacao]?.rotulo ?? situacao

function momentoDaTentativa(quando: string | null | undefined, agora: string): string {
  if (!quando) return 'na próxima rodada'
  if (quando <= agora) return 'agora, na próxima rodada'
  return diaNoFuso(quando) === diaNoFuso(agora) ? `às ${horaDoInstante(quando)}` : `em ${dataHoraBr(quando)}`
}

export function fraseDaRetentativa(
  { tentativas = 0, proximaTentativaEm, ultimoErro, idEvento }: EventoEsocial,
  agora: string,
): string | null {
  if (!tentativas) return null
  // Sem o Id, nem chegou a ser assinado: falta o certificado, e esperar pelo governo não adianta.
  const porque =
    ultimoErro && !idEvento
      ? `Ainda não saiu daqui. ${comPontoFinal(ultimoErro)}`
      : `O governo não respondeu direito (${ultimoErro || 'falha passageira'}).`
  return `${porque} O sistema tenta de novo ${momentoDaTentativa(proximaTentativaEm, agora)} — ${tentativas}ª tentativa feita.`
}

export function fraseDaRecusa(
  ocorrencia: OcorrenciaDoEvento | null | undefined,
  ultimoErro?: string | null,
  referencia?: ReferenciaDoEvento,
): string {
  if (!ocorrencia) return ultimoErro || 'O governo recusou sem dizer o motivo. Abra o retorno e fale com o contador.'
  return (
    traduzirOcorrencia(ocorrencia, referencia)?.traducao ||
    ocorrencia.traducao ||
    `${ocorrencia.descricao?.trim() || 'Recusa sem descrição'} (código ${ocorrencia.codigo || '—'} do eSocial). Se a frase não for clara, fale com o contador.`
  )
}

/** As nossas explicações falam de recusa: num evento aceito, vale a frase do governo. */
export function fraseDoAviso(ocorrencia: OcorrenciaDoEvento): string {
  const { codigo, traducao } = ocorrencia
  const descricao = numaLinhaSo(ocorrencia.descricao)
  const serve = descricao && traducao && !traduzirOcorrencia(ocorrencia) && !/recus/i.test(traducao)
  const texto = serve ? traducao : descricao || 'O governo avisou sem dizer o motivo.'
  return codigo && !/\(código .*\)/.test(texto) ? `${texto} (código ${codigo} do eSocial)` : texto
}

export function fraseDaEspera({ dependeDe }: EventoEsocial, eventosPorId: ReadonlyMap<string, EventoEsocial>): string {
  if (!dependeDe?.length) return 'Espera um evento anterior ser aceito.'
  const esperados = dependeDe.map(id => {
    const evento = eventosPorId.get(id)
    return evento
      ? `${rotuloDoEvento(evento.codigo)} de ${evento.rotulo || '—'} (${textoDaSituacao(evento).toLowerCase()})`
      : `o evento ${id}`
  })
  return `Espera: ${esperados.join('; ')}.`
}

/** O que o governo disse do evento; vazio quando não disse nada. */
export function mensagemDoGoverno(evento: EventoEsocial): string {
  if (evento.situacao === 'rejeitado')
    return fraseDaRecusa(ocorrenciaDaRecusa(evento), evento.ultimoErro, evento.referencia)
  if (evento.situacao === 'na_fila' && evento.tentativas) return evento.ultimoErro ?? ''
  return [...new Set(avisosDoGoverno(evento).map(fraseDoAviso))].join(' ')
}
