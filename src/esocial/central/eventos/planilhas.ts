/*
 * Turns events and batches into CSV text. Each export describes its columns as a map from header
 * to reader, and planilha walks that map for both the header and the rows, so adding a column
 * takes one entry. Screen helpers are reused for phrases, and the CPF leaves masked.
 */
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { dataHoraBr } from '@/data/calendario/textos'
import { celulaCsv } from '@/data/csv/csv'
import { mascararCpf } from '@/folha/contracheques/documento'
import type { EventoEsocial, LoteEsocial } from '../../tipos'
import { rotuloDoEvento, situacoesDoLote } from '../../vocabulario'
import { mensagemDoGoverno, textoDaSituacao } from '../frases'

type NomeDaEmpresa = (id: string) => string

/**
 * Header and cells stay aligned because both follow the key order of colunas. Cells pass through
 * celulaCsv but headers do not, so a header must not contain a semicolon. An empty list gives the
 * header line alone.
 */
function planilha<T>(itens: readonly T[], colunas: Record<string, (item: T) => unknown>): string {
  const linhas = itens.filter(Boolean).map(item => Object.values(colunas).map(valor => celulaCsv(valor(item))))
  return [Object.keys(colunas), ...linhas].map(celulas => `${celulas.join(';')}\n`).join('')
}

export const csvDeEventos = (eventos: readonly EventoEsocial[], nomeDaEmpresa: NomeDaEmpresa): string =>
  planilha(eventos, {
    Empresa: e => nomeDaEmpresa(e.empresaId ?? ''),
    Evento: e => rotuloDoEvento(e.codigo),
    Nome: e => e.rotulo,
    'CPF (mascarado)': e => mascararCpf(e.referencia?.cpf),
    Competência: e => e.competencia,
    Ambiente: e => nomeDoAmbiente(e.ambiente),
    Situação: textoDaSituacao,
    Versão: e => e.versao,
    Recibo: e => e.recibo,
    'Id do evento': e => e.idEvento,
    Protocolo: e => e.protocolo,
    'Mensagem do governo': mensagemDoGoverno,
    'Criado em': e => dataHoraBr(e.criadoEm),
  })

/**
 * Shared with the table of batches, which puts a dash where this gives an empty string.
 */
export const respostaDoLote = ({ resposta }: LoteEsocial): string =>
  resposta ? `${resposta.codigo} ${resposta.descricao}` : ''

export const csvDeLotes = (lotes: readonly LoteEsocial[], nomeDaEmpresa: NomeDaEmpresa): string =>
  planilha(lotes, {
    Empresa: lote => nomeDaEmpresa(lote.empresaId),
    Lote: lote => lote.id,
    Grupo: lote => lote.grupo,
    Eventos: lote => lote.eventos?.length ?? 0,
    // A situacao absent from the vocabulary is written as it is, so the row keeps its information.
    Situação: lote => situacoesDoLote[lote.situacao]?.rotulo ?? lote.situacao,
    Protocolo: lote => lote.protocolo,
    Resposta: respostaDoLote,
    'Enviado em': lote => dataHoraBr(lote.enviadoEm),
    'Processado em': lote => dataHoraBr(lote.processadoEm),
  })
