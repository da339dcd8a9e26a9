/*
 * Builds a company's example events and passes them through the same rehearsal rules the server
 * uses, entirely in memory. Each batch is assembled, written as XML, processed and read back with
 * the queue's own reader, and the outcome becomes event, batch and totalizer records. The
 * accumulated results are shared by successive sends, so remunerations must be sent before the
 * payments and closings that rely on them. The records are collected at the end through
 * documentos.
 */
import { type EncargosDaEmpresa, encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { fonteDaBase } from '@/data/base/fonte'
import { type Acervo, type DocumentoDeExemplo, documento } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { limparDocumento } from '@/data/texto/documento'
import { COLECOES_DA_FILA, COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import { semIndefinidos } from '../../../eventos/servidor/mesa'
import { contextoDoEvento } from '../../../eventos/servidor/montarEvento'
import type { TipoDeEvento } from '../../../eventos/servidor/tipoDeEvento'
import { idDoEvento } from '../../../montagem/idDoEvento'
import type { EventoEsocial, LoteEsocial } from '../../../tipos'
import { EVENTOS_POR_LOTE, lerRetornoDoLote, xmlDoLote } from '../lote'
import { registroDoTotalizador } from '../totalizadores'
import { idDaApuracao, rubricasDoEnsaio } from './conectorDoEnsaio'
import {
  eventosDoLote,
  type GovernoDoEnsaio,
  LOTE_PROCESSADO,
  processarEvento,
  protocoloDoEnsaio,
  respostaDaConsulta,
} from './governoDoEnsaio'
import { lerXmlDoEnsaio } from './lerXmlDoEnsaio'

/** Leva ao ensaio, sem servidor, os eventos de exemplo de uma empresa; `documentos` dá tudo o que a fila teria gravado. */
export function ensaioDosExemplos(empresa: Empresa, acervo: Acervo) {
  const cnpj = limparDocumento(empresa.cnpj)
  const parametros = acervo<{ id: string; empresas?: EncargosDaEmpresa[] }>('config').find(({ id }) => id === 'dp')
  const linhas = acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas).filter(linha => linha.empresaId === empresa.id)
  const governo: GovernoDoEnsaio = {
    rubricas: rubricasDoEnsaio(linhas),
    encargos: encargosDaEmpresa([empresa], parametros ?? null, empresa.id),
    baseLegal: fonteDaBase(),
    apuracoes: new Map(),
  }
  // Keyed by collection and id, so recording the same document again replaces it instead of
  // listing it twice.
  const gravados = new Map<string, DocumentoDeExemplo>()
  const gravar = <T extends { id: string }>(colecao: string, registro: T) =>
    gravados.set(`${colecao}/${registro.id}`, documento(colecao, semIndefinidos(registro) as T))

  // Expects a non-empty list that fits in one batch, all of one codigo, since the first event
  // decides the group and names the batch. Each event needs its entrada.
  function enviarLote<E extends object>(eventos: EventoEsocial<E>[], montar: TipoDeEvento<E>['montar'], em: string) {
    const { id: primeiro, codigo } = eventos[0]!
    const loteId = `lote-${primeiro}`
    const grupo = doCatalogo(codigo)!.grupo
    // Seeded with the batch id, so the number does not depend on what was sent before. Stopping at
    // 99000 leaves room for the position added below: with 50 events the last reaches 99049 at
    // most, still five digits.
    const sequencia = criarSorteio(loteId).inteiro(1, 99_000)
    const montados = eventos.map((evento, i) => {
      // The events share the CNPJ and the instant, so the sequence is what tells their ids apart,
      // and the answers are matched by these ids further down.
      const idEvento = idDoEvento(1, cnpj, Date.parse(em), sequencia + i)
      const montagem = montar(evento.entrada!, contextoDoEvento(evento, cnpj, idEvento))
      // An example that cannot be assembled stops everything, with its pendencias in the message,
      // instead of being recorded as barred the way the queue does.
      if (!montagem.ok) throw new Error(`O exemplo ${evento.id} não se monta: ${JSON.stringify(montagem.pendencias)}`)
      return { evento, idEvento, xml: montagem.xml }
    })
    const xml = xmlDoLote(grupo, cnpj, cnpj, montados)
    const protocolo = protocoloDoEnsaio(xml)
    const retornos = eventosDoLote(lerXmlDoEnsaio(xml)).map(evento => processarEvento(evento, cnpj, governo, em))
    // The answer takes the form of a real consultation and goes through the usual reader, so the
    // examples carry the same fields a processed batch would.
    const { porId, ...resposta } = lerRetornoDoLote(respostaDaConsulta(LOTE_PROCESSADO, retornos), lerXmlDoEnsaio)
    gravar<LoteEsocial>(COLECOES_DO_ESOCIAL.lotes, {
      id: loteId,
      empresaId: empresa.id,
      ambiente: 'falso',
      grupo,
      situacao: 'processado',
      protocolo,
      eventos: eventos.map(({ id }) => id),
      resposta: { codigo: resposta.codigo, descricao: resposta.descricao },
      criadoEm: em,
      enviadoEm: em,
      processadoEm: em,
    })
    return montados.map(({ evento, idEvento }) => {
      const { recibo, ocorrencias, totais } = porId.get(idEvento)!
      // Spread order decides who wins. The fields before the event are defaults it may override,
      // such as its own criadoEm; those after it come from the send and replace what it had,
      // including situacao. A recibo is what makes it accepted.
      const respondido: EventoEsocial<E> = {
        ambiente: 'falso',
        empresaId: empresa.id,
        criadoEm: em,
        aprovadoEm: em,
        ...evento,
        idEvento,
        loteId,
        protocolo,
        ocorrencias: [...ocorrencias, ...(evento.ocorrencias ?? [])],
        ...(recibo ? { situacao: 'aceito', recibo, aceitoEm: em } : { situacao: 'rejeitado' }),
      }
      gravar(COLECOES_DO_ESOCIAL.eventos, respondido)
      for (const total of totais)
        gravar(COLECOES_DO_ESOCIAL.totalizadores, registroDoTotalizador(total, respondido, em))
      return respondido
    })
  }

  // A longer list is cut at multiples of the batch size: 120 events go as 50, 50 and 20, all at
  // the same instant.
  return {
    /** Eventos de um só código, no instante `em`; voltam aceitos ou rejeitados. */
    enviar: <E extends object>(eventos: EventoEsocial<E>[], montar: TipoDeEvento<E>['montar'], em: string) =>
      eventos.flatMap((_, i) =>
        i % EVENTOS_POR_LOTE ? [] : enviarLote(eventos.slice(i, i + EVENTOS_POR_LOTE), montar, em),
      ),
    // Reads the accumulated results when called, so it should come after the last send; later
    // sends do not appear in a list already returned.
    documentos: (): DocumentoDeExemplo[] => [
      ...gravados.values(),
      ...[...governo.apuracoes].map(([recibo, apuracao]) =>
        documento(COLECOES_DA_FILA.ensaio, { ...apuracao, id: idDaApuracao(recibo), empresaId: empresa.id }),
      ),
    ],
  }
}
