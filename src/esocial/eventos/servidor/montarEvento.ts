/*
 * Turns a stored event into XML by handing its entry and a context to the builder of its code. The
 * same path serves a trial run, which keeps only the warnings or throws the pending items.
 */
import { type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { partesNoFuso } from '@/data/calendario/fuso'
import { raizDaInscricao } from '@/data/texto/documento'
import type { ContextoDaMontagem } from '../../montagem/contexto'
import { idDoEvento } from '../../montagem/idDoEvento'
import type { ResultadoDaMontagem } from '../../montagem/resultado'
import type { EventoEsocial } from '../../tipos'
import { versaoDoLeiauteNaData } from '../leiaute'
import { tipoDoCodigo } from './tipoDeEvento'

export const VERSAO_DO_PROGRAMA = 'tarvo-1.0'

type Evento = EventoEsocial<object>

export function contextoDoEvento(evento: Evento, cnpj: string, idEvento: string): ContextoDaMontagem {
  const { ambiente = 'falso', operacao, substitui } = evento
  // An event with no ambiente is treated as 'falso', and everything except 'producao' gets tpAmb
  // '2'. The layout package follows today's date, so the same event may be built differently
  // later. A 'retificacao' carries the receipt it replaces, 'original' adds nothing, and other
  // operations go in operacaoDeTabela.
  return {
    ambiente,
    tpAmb: ambiente === 'producao' ? '1' : '2',
    idEvento,
    pacote: versaoDoLeiauteNaData(partesNoFuso(Date.now()).dataISO, ambiente).id,
    procEmi: '1',
    verProc: VERSAO_DO_PROGRAMA,
    empregador: { tpInsc: 1, nrInsc: raizDaInscricao(1, cnpj) },
    ...(operacao === 'retificacao'
      ? { retificacao: { nrRecibo: substitui?.recibo ?? '' } }
      : operacao !== 'original' && { operacaoDeTabela: operacao }),
  }
}

/** O XML do evento guardado, no leiaute de hoje e pronto para assinar. */
export async function montarEvento(
  evento: Evento,
  { cnpj }: Pick<Empresa, 'cnpj'>,
  idEvento: string,
): Promise<ResultadoDaMontagem> {
  const tipo = await tipoDoCodigo(evento.codigo)
  return tipo.montar(evento.entrada!, contextoDoEvento(evento, cnpj, idEvento))
}

/**
 * Keeps the event beside the pending items, so whoever catches it knows which one failed.
 */
export class FaltamDados extends RecusaDoEsocial {
  constructor(
    readonly evento: Evento,
    pendencias: PendenciaDoEvento[],
  ) {
    super(`Faltam dados para o ${evento.codigo} de ${evento.rotulo}.`, pendencias)
  }
}

/** Recusa o que não se deixa montar; do que se deixa, devolve os avisos. */
export async function ensaiarEvento(evento: Evento, empresa: Empresa): Promise<PendenciaDoEvento[]> {
  // The id made here serves the trial alone and is not saved on the event. guardarRascunho calls
  // this before gravarEvento, so a throw leaves no draft behind.
  const resultado = await montarEvento(evento, empresa, idDoEvento(1, empresa.cnpj, Date.now()))
  if (resultado.ok) return resultado.avisos
  throw new FaltamDados(evento, resultado.pendencias)
}
