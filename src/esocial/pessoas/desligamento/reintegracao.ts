/*
 * Checks the data of a reinstatement and writes its S-2298 event. One check covers the type with
 * its documents and then the dates, and it serves both the preparation of the draft and the
 * building of the XML. It returns the first refusal as text, or null when all is in order, so
 * callers decide whether to throw or to record a pending item.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { dataDoCampo } from '../../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../../montagem/contexto'
import { localDaCorrecao } from '../../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem } from '../../montagem/resultado'
import { elementoXml } from '../../montagem/xml'
import { conferirVinculo, grupoIdeVinculo, type VinculoDoEvento } from './identificacao'

const DIAS_A_FRENTE_DO_RETORNO = 30

export const TIPOS_DE_REINTEGRACAO = { 1: 'Decisão judicial', 2: 'Anistia legal', 9: 'Outros' }

/**
 * Days stay as ISO text, which lets them be compared directly once their format is checked.
 */
export type DadosDaReintegracao = {
  tipo: string
  tpReint: string
  nrProcJud: string | null
  nrLeiAnistia: string | null
  dtEfetRetorno: Dia
  dtEfeito: Dia
}

export interface EntradaDaReintegracao extends VinculoDoEvento, DadosDaReintegracao {
  /** O último dia do desligamento que ela desfaz. */
  ultimoDia: Dia
}

/** NNNNNNN-DD.AAAA.J.TR.OOOO: com os dígitos verificadores levados ao fim, o resto por 97 é 1. */
const processoValido = (numero: string): boolean =>
  numero.length === 20 && BigInt(numero.slice(0, 7) + numero.slice(9) + numero.slice(7, 9)) % 97n === 1n

/**
 * Null and undefined become an empty text, so the checks below need not tell them apart.
 */
const semEspacos = (texto: string | null | undefined) => (texto ?? '').replace(/\s/g, '')

/**
 * Each document belongs to one type: the case number to 1, the amnesty law to 2, neither to 9. A
 * document under the wrong type is refused, not dropped.
 */
function recusaDoTipo({ tpReint = '', nrProcJud, nrLeiAnistia }: Partial<DadosDaReintegracao>): string | null {
  const processo = soDigitos(nrProcJud)
  const lei = semEspacos(nrLeiAnistia)
  // Comes before the general test so that these types get their own explanation instead of being
  // called unknown.
  if (/^[3-6]$/.test(tpReint))
    return 'Os tipos 3 a 6 (reversão, recondução, reinclusão, revisão de reforma) são só da administração pública.'
  // Looks at own keys only, so a text such as toString does not pass as a type.
  if (!Object.hasOwn(TIPOS_DE_REINTEGRACAO, tpReint))
    return 'Escolha o tipo da reintegração: decisão judicial, anistia legal ou outros.'
  if (tpReint === '1' && !processoValido(processo))
    return 'Reintegração por decisão judicial: o número do processo tem de ter 20 algarismos e ser válido (numeração única do CNJ).'
  // Compares digits alone: a field with no digit in it counts as empty, here and in the XML.
  if (tpReint !== '1' && processo) return 'O número do processo só vai na reintegração por decisão judicial.'
  // Only whitespace was removed, so 8878/1994 is refused for its slash while 88 781 994 passes as
  // 88781994.
  if (tpReint === '2' && !/^[A-Za-z0-9]{5,13}$/.test(lei))
    return 'Reintegração por anistia legal: informe a lei (de 5 a 13 letras ou números, sem espaço, ponto, barra nem traço — ex.: 88781994).'
  return tpReint !== '2' && lei ? 'A lei de anistia só vai na reintegração por anistia legal.' : null
}

/**
 * The dates must keep ultimoDia < dtEfeito <= dtEfetRetorno. With the last day on 2024-03-15,
 * effects from 2024-03-16 and a return on 2024-04-02 pass; effects on 2024-04-03 do not. The
 * parameter hoje is optional, and without it the limit ahead is not checked.
 */
export function conferirReintegracao(
  dados: Partial<DadosDaReintegracao> | null | undefined,
  ultimoDia: Dia | undefined,
  hoje?: Dia,
): string | null {
  if (dados?.tipo !== 'reintegracao')
    return 'A reintegração não chegou (escolha o tipo e as datas na Central do eSocial → Pessoas).'
  const { dtEfetRetorno: retorno, dtEfeito: efeito } = dados
  const doTipo = recusaDoTipo(dados)
  if (doTipo) return doTipo
  // The three format checks come before any comparison, since text order means date order only for
  // well-formed ISO days.
  if (!ehDiaIso(ultimoDia)) return 'Não há desligamento aceito no eSocial para desfazer.'
  if (!ehDiaIso(retorno)) return 'Informe a data do efetivo retorno ao trabalho.'
  if (!ehDiaIso(efeito)) return 'Informe a data em que começam os efeitos financeiros.'
  if (retorno <= ultimoDia) return `O retorno tem de ser DEPOIS do desligamento (${diaBr(ultimoDia)}).`
  // The limit is inclusive: with today 2024-03-01, a return on 2024-03-31 passes and one on
  // 2024-04-01 is refused.
  if (ehDiaIso(hoje) && retorno > somarDias(hoje, DIAS_A_FRENTE_DO_RETORNO))
    return `O retorno está a mais de ${DIAS_A_FRENTE_DO_RETORNO} dias de hoje: o eSocial não aceita — mande mais perto da data.`
  if (efeito <= ultimoDia) return `Os efeitos financeiros têm de começar DEPOIS do desligamento (${diaBr(ultimoDia)}).`
  return efeito > retorno ? 'Os efeitos financeiros não podem começar depois do retorno.' : null
}

/**
 * Repeats the whole check without today's date, so an event built later is not judged by the day
 * of building. Problems are gathered in the collector instead of thrown, and the XML is written
 * inside a callback handed to montarComPendencias.
 */
export function montarS2298(entrada: EntradaDaReintegracao, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  conferirVinculo(coletor, entrada)
  const recusa = conferirReintegracao(entrada, entrada.ultimoDia)
  // The entry itself carries the type and dates, so it can go to the same check the draft went
  // through.
  if (recusa) coletor.impede('reintegracao.dados', recusa, localDaCorrecao.central('pessoas'))
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtReintegr', especie: 'trab' }, [
      grupoIdeVinculo(entrada),
      elementoXml('infoReintegr', [
        elementoXml('tpReint', entrada.tpReint),
        elementoXml('nrProcJud', soDigitos(entrada.nrProcJud) || null),
        elementoXml('nrLeiAnistia', semEspacos(entrada.nrLeiAnistia) || null),
        elementoXml('dtEfetRetorno', dataDoCampo(entrada.dtEfetRetorno, 'dtEfetRetorno')),
        elementoXml('dtEfeito', dataDoCampo(entrada.dtEfeito, 'dtEfeito')),
      ]),
    ]),
  )
}
